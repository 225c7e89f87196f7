const files = import.meta.glob<string>('../images/*.svg', { eager: true, import: 'default' })

/** The drawing of a menu tile by its name. */
export function menuImage(name: string): string | undefined {
  return files[`../images/${name}.svg`]
}
