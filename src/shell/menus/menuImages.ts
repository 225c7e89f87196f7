const files = import.meta.glob<string>(['../images/*.svg', '../../cogo/images/*.svg'], {
  eager: true,
  import: 'default',
})
const images = new Map(Object.entries(files).map(([path, file]) => [/([^/]+)\.svg$/.exec(path)?.[1], file]))

/** The drawing of a menu tile by its name. */
export function menuImage(name: string): string | undefined {
  return images.get(name)
}
