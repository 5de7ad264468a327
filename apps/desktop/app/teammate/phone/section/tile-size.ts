/** How large a tile's picture has to be, in the device's own pixels: three stand side by side, or four where there is room. */
export function phoneTilePx({ innerWidth, devicePixelRatio }: Partial<Window> = window): number {
  const width = Math.min(innerWidth || 390, 900);
  return devicePxFor(width / (width >= 560 ? 4 : 3), devicePixelRatio || 2);
}

function devicePxFor(cssPx: number, ratio: number): number {
  return Math.ceil(cssPx * ratio);
}
