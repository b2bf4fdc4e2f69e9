#pragma once
// Everything that shows: textures and sprites, materials, renderers and particles, cameras, fonts, and the list of
// triangles that all of them fill. Where only one of these is needed, include its own header.
#include "engine/draw/camera.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/drawable.h"
#include "engine/draw/drawing.h"
#include "engine/draw/font.h"
#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderers.h"
#include "engine/draw/texture.h"

namespace lumora {

// Names all of its components, materials and sprites in documents.
void AddDrawClasses(ClassTable& classes);

}  // namespace lumora
