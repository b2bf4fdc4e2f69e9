#include "framework/module_frame/bindings.h"
#include "modules/coupons/coupon_manager.h"

namespace lumora {
namespace {

struct CouponsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<CouponMapper, IMapper<QVCoupon, CouponEntity>>(module);
    Provide<CouponsContainerMapper, IMapper<QVCouponsContainer, CouponsContainerEntity>>(module);
    Provide<CouponManager, ICouponManager>(module);
  }
};

}  // namespace

ModuleLibrary CouponsModule() { return Library<CouponsProjectInstaller>("Zembla-Modules-Coupons"); }

}  // namespace lumora
