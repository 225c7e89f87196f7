import createCache from '@emotion/cache'
import { CacheProvider } from '@emotion/react'
import CssBaseline from '@mui/material/CssBaseline'
import { createTheme, getContrastRatio, ThemeProvider } from '@mui/material/styles'
import '@fontsource-variable/vazirmatn'
import rtlPlugin from '@mui/stylis-plugin-rtl'
import { type ReactNode, useLayoutEffect } from 'react'
import { prefixer } from 'stylis'
import { appLocale } from '../texts.ts'
import { useValue } from './hooks.tsx'

/** Colours beyond the toolkit's own; contrast is chosen for sunlight. */
export const colors = {
  ink: '#10202E',
  muted: '#44596A',
  primary: '#00588A',
  primaryContainer: '#D5E9F5',
  onPrimaryContainer: '#00344F',
  /** For the one main action of a screen. */
  action: '#C84B00',
  success: '#1B7F3B',
  successContainer: '#D8F0DE',
  onSuccessContainer: '#0B3D1C',
  warning: '#B26A00',
  warningContainer: '#FFE9C7',
  onWarningContainer: '#4A2C00',
  error: '#B3261E',
  errorContainer: '#FBE0DD',
  onErrorContainer: '#5F120D',
  background: '#F0F4F7',
  surface: '#FFFFFF',
  surfaceHighest: '#DFE7ED',
  outline: '#8497A5',
  outlineSoft: '#C9D4DC',
}

/** White or black, whichever can be read on a colour in sunlight. */
export const textColorOn = (color: string) => (getContrastRatio(color, '#fff') >= 4.5 ? '#fff' : '#000')

/** A colour so strong over what lies below it. */
export const tint = (color: string, percent: number) =>
  `color-mix(in srgb, ${color} ${percent}%, transparent)`

/** For everything that moves: people who asked their device for rest get a still picture. */
export const reducedMotion = '@media (prefers-reduced-motion: reduce)'

/** Style of a text that is cut off after so many lines. */
export const atMostLines = (count: number) =>
  ({
    display: '-webkit-box',
    WebkitLineClamp: count,
    WebkitBoxOrient: 'vertical',
    overflow: 'hidden',
    overflowWrap: 'anywhere',
  }) as const

/** The same in both languages and on every device: Persian names stand in English pages too, and what fits here fits there. */
const fontFamily = '"Vazirmatn Variable", system-ui, "Roboto", sans-serif'

function makeTheme(direction: 'ltr' | 'rtl') {
  return createTheme({
    direction,
    palette: {
      primary: { main: colors.primary },
      secondary: { main: colors.action },
      error: { main: colors.error },
      warning: { main: colors.warning },
      success: { main: colors.success },
      text: { primary: colors.ink, secondary: colors.muted },
      background: { default: colors.background, paper: colors.surface },
      divider: colors.outlineSoft,
    },
    shape: { borderRadius: 14 },
    typography: {
      fontFamily,
      button: { textTransform: 'none', fontWeight: 700, fontSize: '1rem' },
      h6: { fontWeight: 700, fontSize: '1.15rem' },
      subtitle1: { fontWeight: 600, lineHeight: 1.35 },
      body2: { fontSize: '0.9rem' },
    },
    components: {
      MuiCssBaseline: {
        styleOverrides: {
          html: { height: '100%' },
          body: {
            // The page's own dark ground shows where a dark screen comes or goes.
            background: 'none',
            height: '100%',
            overflow: 'hidden',
            overscrollBehavior: 'none',
            fontVariantNumeric: 'tabular-nums',
            WebkitTapHighlightColor: 'transparent',
          },
          '#root': { height: '100%' },
          ':focus-visible': { outline: `3px solid ${colors.action}`, outlineOffset: 1 },
        },
      },
      MuiButton: { styleOverrides: { root: { minHeight: 48 } }, defaultProps: { disableElevation: true } },
      MuiIconButton: { styleOverrides: { root: { minWidth: 48, minHeight: 48 } } },
      MuiOutlinedInput: { styleOverrides: { root: { minHeight: 48 } } },
      MuiFormHelperText: { styleOverrides: { root: { fontSize: '0.875rem' } } },
      // As high as a finger needs, also where no row around it takes the tap.
      MuiSwitch: {
        styleOverrides: { root: { height: 44, paddingBlock: 15 }, switchBase: { paddingBlock: 12 } },
      },
      MuiTextField: { defaultProps: { fullWidth: true, variant: 'outlined' } },
      MuiButtonBase: { styleOverrides: { root: { fontFamily: 'inherit' } } },
    },
  })
}

const caches = {
  en: createCache({ key: 'orv', stylisPlugins: [prefixer] }),
  fa: createCache({ key: 'orvfa', stylisPlugins: [prefixer, rtlPlugin] }),
}

const themes = { en: makeTheme('ltr'), fa: makeTheme('rtl') }

/** Theme, font and direction of the current language for all below it. */
export function AppTheme({ children }: { children: ReactNode }) {
  const locale = useValue(appLocale)
  const theme = themes[locale]
  useLayoutEffect(() => {
    document.documentElement.lang = locale
    document.documentElement.dir = locale === 'fa' ? 'rtl' : 'ltr'
  }, [locale])
  return (
    <CacheProvider value={caches[locale]}>
      <ThemeProvider theme={theme}>
        <CssBaseline />
        {children}
      </ThemeProvider>
    </CacheProvider>
  )
}

/**
 * What lies left to right in both languages: coordinates, commands, codes, number fields, map controls.
 * Persian text inside it keeps its own direction with `dir="auto"`.
 */
export function Ltr({
  children,
  inline,
  fill,
}: {
  children: ReactNode
  inline?: boolean
  /** As high as its parent. */
  fill?: boolean
}) {
  return (
    <CacheProvider value={caches.en}>
      <ThemeProvider theme={themes.en}>
        <span
          dir="ltr"
          style={{
            display: inline ? 'inline-block' : 'block',
            height: fill ? '100%' : undefined,
            unicodeBidi: 'isolate',
          }}
        >
          {children}
        </span>
      </ThemeProvider>
    </CacheProvider>
  )
}
