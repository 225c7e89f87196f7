/*
 * Provides the cards and headings from which the tool screens are built. The pieces keep no state:
 * they draw what they are given, and the calling screen decides what is marked, wrong or found.
 * The result card is one place for three situations, so a screen passes its error and rows
 * together and leaves the choice to the card.
 */
import CalculateOutlined from '@mui/icons-material/CalculateOutlined'
import ErrorOutline from '@mui/icons-material/ErrorOutlined'
import Box from '@mui/material/Box'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import type { Text } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import { colors } from '../app/ui/theme.tsx'
import type { ResultRow } from './tools.ts'

/**
 * Collected at build time and loaded at once, keyed by relative path. A tool called `example`
 * needs a drawing at `./images/example.svg`; without one the lookup gives undefined and the
 * picture has no source.
 */
const images = import.meta.glob<string>('./images/*.svg', { eager: true, import: 'default' })

/** What the tool is for, beside its drawing. */
export function ToolIllustrationCard({ image, description }: { image: string; description: Text }) {
  // The drawing has an empty alternative text, so screen readers pass over it and read only the
  // description.
  const t = useText()
  return (
    <Paper variant="outlined" sx={{ borderRadius: '18px', p: 1.5, display: 'flex', gap: 1.5 }}>
      <img src={images[`./images/${image}.svg`]} alt="" width={72} height={72} style={{ flex: 'none' }} />
      <Typography variant="body2" color="textSecondary" sx={{ alignSelf: 'center' }}>
        {t(description)}
      </Typography>
    </Paper>
  )
}

/** The heading of a group of inputs. */
export function ToolSectionHeader({ text }: { text: Text }) {
  const t = useText()
  return (
    <Typography component="h2" sx={{ fontWeight: 600, color: 'primary.main', px: 0.5 }}>
      {t(text)}
    </Typography>
  )
}

/** Holds the error of a calculation, else its rows, else what to do first. */
export function ToolResultCard({
  title,
  hint,
  error,
  rows,
}: {
  title: Text
  hint: Text
  /**
   * Takes precedence over rows if both are given.
   */
  error?: Text
  /**
   * Undefined means that nothing has been computed. An empty list still counts as a result: the
   * card is tinted and the hint does not appear.
   */
  rows?: readonly ResultRow[]
}) {
  const t = useText()
  // The section itself is the live region and stays mounted while its content changes, which lets
  // screen readers announce a new result.
  return (
    <Paper
      component="section"
      variant="outlined"
      aria-live="polite"
      sx={{
        borderRadius: '18px',
        p: 1.75,
        display: 'grid',
        gap: 1,
        bgcolor: rows && colors.primaryContainer,
      }}
    >
      <Box sx={{ display: 'flex', gap: 1, alignItems: 'center', color: 'primary.main' }}>
        <CalculateOutlined aria-hidden />
        <Typography component="h2" sx={{ fontWeight: 600 }}>
          {t(title)}
        </Typography>
      </Box>
      {error ? (
        <Box role="alert" sx={{ display: 'flex', gap: 1, color: 'error.main' }}>
          <ErrorOutline aria-hidden />
          <span>{t(error)}</span>
        </Box>
      ) : rows ? (
        rows.map(([label, value, unit], index) => (
          <ToolResultRow key={index} label={label} value={value} unit={unit} />
        ))
      ) : (
        <Typography color="textSecondary">{t(hint)}</Typography>
      )}
    </Paper>
  )
}

/**
 * The label has a fixed width so that the values line up below each other; a value too long for
 * the rest of the line wraps under its label. Values run from left to right in both languages.
 */
function ToolResultRow({ label, value, unit }: { label: Text; value: string; unit?: string }) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', columnGap: 1 }}>
      <Box component="span" sx={{ width: 150, flex: 'none' }}>
        {/* Letters and notations read the same way in both languages. */}
        {typeof label === 'string' ? <bdi dir="ltr">{label}</bdi> : t(label)}
      </Box>
      <Box component="span" dir="ltr" sx={{ fontWeight: 700, fontSize: '1.05rem' }}>
        {value}
        {unit && ` ${unit}`}
      </Box>
    </Box>
  )
}

/** A card around the inputs of a tool. */
export function ToolInputCard({ marked, children }: { marked?: boolean; children: ReactNode }) {
  // Marking only colours the border. The reason has to be given elsewhere, by the fields inside or
  // by a separate message.
  return (
    <Paper
      variant="outlined"
      sx={{
        borderRadius: '18px',
        p: 1.5,
        display: 'grid',
        gap: 1.5,
        borderColor: marked ? 'error.main' : undefined,
      }}
    >
      {children}
    </Paper>
  )
}
