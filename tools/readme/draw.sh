#!/usr/bin/env bash
# Draws game.png, the README's picture, from what these journeys have left in artifacts/: ./check one journey FILE.
set -eu
cd "$(dirname "$0")/../../artifacts"
pictures=(story_first_mission/17_listen second_tap/40_moves_21 whole_game/59_play_thriftily_4_levels
  figure/26_wait_1 whole_game/115_play_thriftily_2_levels)

width=240 height=520 gap=20
shades="type='discrete' tableValues='$(seq -s ' ' 0 0.02 1)'"  # fewer of them make a much smaller file
{
  echo "<svg xmlns='http://www.w3.org/2000/svg' width='$((${#pictures[@]} * (width + gap) - gap))' height='$height'>
    <clipPath id='corners'><rect width='$width' height='$height' rx='18'/></clipPath>
    <filter id='shades' color-interpolation-filters='sRGB'>
      <feComponentTransfer><feFuncR $shades/><feFuncG $shades/><feFuncB $shades/></feComponentTransfer>
    </filter>"
  left=0
  for picture in "${pictures[@]}"; do
    ls "$picture.png" >&2
    echo "<g transform='translate($left)' clip-path='url(#corners)'>
      <image href='$picture.png' width='$width' height='$height' filter='url(#shades)'/></g>"
    left=$((left + width + gap))
  done
  echo '</svg>'
} >readme.svg
rsvg-convert readme.svg -o ../tools/readme/game.png
