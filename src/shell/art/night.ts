/** The dark colours of the splash and the welcome: read well in the sun and spare the battery. */
export const night = {
  background: '#0B1014',
  plate: '#141C24',
  card: 'rgba(16, 23, 30, 0.9)',
  panel: 'rgba(16, 23, 30, 0.7)',
  line: 'rgba(255, 255, 255, 0.11)',
  text: '#EEF3F7',
  soft: '#C7D1DA',
  grey: '#93A1AE',
  dim: '#7F8D99',
  onAmber: '#14100A',
  /** Highlight, action, undecided. */
  amber: '#F6A73B',
  /** Fixed, connected, granted. */
  green: '#43C98A',
  /** Measured, scanning. */
  cyan: '#3FBFD1',
}

export const monospace = 'ui-monospace, "Roboto Mono", Menlo, Consolas, monospace'
export const persianFont = '"Vazirmatn Variable", sans-serif'
