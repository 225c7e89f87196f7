/** A stored colour (0xAARRGGBB) as styles write it, always opaque: 0xff0000ff is "#0000FF". */
export function colorToHexRgb(argb: number): string {
  return `#${(argb & 0xffffff).toString(16).toUpperCase().padStart(6, '0')}`
}
