/*
 * Draws four introductory pages, each made of a decorative sample above a caption. A page is a
 * fragment, so sample and caption become direct children of whatever renders it, and the sample
 * stretches only inside a flex column. The pages take no props and keep no state. Captions and
 * translatable lines go through the text hook, while the technical labels and readings are fixed
 * strings. What looks live, such as coordinates, a scan or signal bars, is drawn from constants
 * and sample lists and reads no receiver.
 */
import { keyframes } from '@emotion/react'
import Box from '@mui/material/Box'
import type { ReactNode } from 'react'
import type { TextPair } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { BlinkingDot } from '../../app/ui/pulses.tsx'
import { reducedMotion } from '../../app/ui/theme.tsx'
import { monospace, night } from '../art/night.ts'
import { RingPulse } from '../art/RingPulse.tsx'
import { RouteDrawing } from '../art/RouteDrawing.tsx'
import { sampleFormats, sampleReceivers, slideTexts, onboardingTexts as texts } from './onboardingTexts.ts'

/** Title and text at the foot of a page. */
export function SlideCaption({
  title,
  body,
  minHeight = 116,
}: {
  /**
   * Title and body come in as untranslated pairs and are resolved here on render, so a page can
   * spread its entry of slideTexts straight into the props.
   */
  title: TextPair
  body: TextPair
  /**
   * A floor, not a fixed height: a longer text makes the caption grow, and in a flex column the
   * sample above gives up that room.
   */
  minHeight?: number
}) {
  const t = useText()
  return (
    <Box sx={{ pt: '18px', pb: 1, minHeight }}>
      <Box component="h1" sx={{ m: 0, fontSize: 25, fontWeight: 700, lineHeight: 1.3 }}>
        {t(title)}
      </Box>
      <Box sx={{ mt: '8px', fontSize: 15, lineHeight: 1.7, color: night.grey }}>{t(body)}</Box>
    </Box>
  )
}

/** The sample of the app above the caption: a picture, so a screen reader passes over it. */
function Sample({ children }: { children: ReactNode }) {
  // Windows up to 720 px high get the whole sample at 0.8 of its size, because the drawings inside
  // have fixed heights: the 246 px plan then takes about 197 px. Without this a low window would
  // have little room left for the caption.
  return (
    <Box
      aria-hidden
      sx={{
        flex: 1,
        display: 'flex',
        flexDirection: 'column',
        justifyContent: 'center',
        py: 1,
        '@media (max-height: 720px)': { zoom: 0.8 },
      }}
    >
      {children}
    </Box>
  )
}

/**
 * The border is chosen by comparing the text colour with night.cyan itself. The "Δ 24.311 m" chip
 * passes exactly that value and gets the tinted border; the scanning chip passes grey and keeps
 * the neutral one, although its dot is cyan. The direction is fixed, so numbers and units keep
 * their order on a right-to-left page.
 */
function LabelChip({ color, children }: { color: string; children: ReactNode }) {
  return (
    <Box
      dir="ltr"
      sx={{
        display: 'inline-flex',
        alignItems: 'center',
        gap: '7px',
        px: '9px',
        py: '5px',
        borderRadius: '8px',
        fontFamily: monospace,
        fontSize: 11,
        whiteSpace: 'nowrap',
        color,
        bgcolor: 'rgba(11, 16, 20, 0.75)',
        border: `1px solid ${color === night.cyan ? 'rgba(63, 191, 209, 0.35)' : night.line}`,
      }}
    >
      {children}
    </Box>
  )
}

/**
 * The amber dot has no offsets of its own: it is taken out of the flow and the grid's centring
 * puts it in the middle of the rings, so removing placeItems would move it. Both blocks are set
 * left to right, which keeps the chip at the right edge and each label left of its value in any
 * language. The row label doubles as the React key and has to stay unique. In the last row an
 * empty box with flex 1 pushes the RTK text to the far end.
 */
export function PrecisionSlide() {
  return (
    <>
      <Sample>
        <Box
          dir="ltr"
          sx={{ position: 'relative', height: 210, mb: '14px', display: 'grid', placeItems: 'center' }}
        >
          <RingPulse kind="signal" />
          <Box
            component="span"
            sx={{
              position: 'absolute',
              width: 15,
              height: 15,
              borderRadius: '50%',
              bgcolor: night.amber,
              boxShadow: `0 0 22px 4px ${night.amber}`,
            }}
          />
          <Box sx={{ position: 'absolute', top: 10, insetInlineEnd: 4 }}>
            <LabelChip color={night.grey}>SAT 27 · 1 Hz</LabelChip>
          </Box>
        </Box>
        <Box
          dir="ltr"
          sx={{
            px: '18px',
            py: '14px',
            borderRadius: '16px',
            fontFamily: monospace,
            fontSize: 13,
            lineHeight: 1.9,
            position: 'relative',
            bgcolor: night.card,
            border: `1px solid ${night.line}`,
          }}
        >
          {[
            ['LAT', '35.6892014°'],
            ['LON', '51.3890121°'],
            ['ELV', '1248.312 m'],
          ].map(([label, value]) => (
            <Box key={label} sx={{ display: 'flex', justifyContent: 'space-between', color: night.soft }}>
              <span style={{ color: night.dim }}>{label}</span>
              {value}
            </Box>
          ))}
          <Box sx={{ my: '10px', height: '1px', bgcolor: 'rgba(255, 255, 255, 0.08)' }} />
          <Box sx={{ display: 'flex', alignItems: 'center', gap: '12px', fontSize: 12 }}>
            <Box
              sx={{
                display: 'flex',
                alignItems: 'center',
                gap: '7px',
                px: '10px',
                borderRadius: 99,
                fontSize: 11.5,
                color: night.green,
                bgcolor: 'rgba(67, 201, 138, 0.14)',
              }}
            >
              <BlinkingDot color={night.green} />
              FIX
            </Box>
            <span style={{ color: night.amber }}>±8 mm</span>
            <Box sx={{ flex: 1 }} />
            <span style={{ color: night.dim }}>RTK · NTRIP</span>
          </Box>
        </Box>
      </Sample>
      <SlideCaption {...slideTexts.precision} />
    </>
  )
}

/**
 * The chips come after the drawing so that they are painted over it, and the hidden overflow cuts
 * the drawing off at the rounded corners. Inside the frame start means left, whatever the page's
 * direction. The row of formats below sets no direction and follows the page. There the test index
 * < 2 highlights DWG and DXF and leaves OSNAP plain, so the order of that list matters.
 */
export function CadSlide() {
  return (
    <>
      <Sample>
        <Box
          dir="ltr"
          sx={{
            position: 'relative',
            height: 246,
            overflow: 'hidden',
            borderRadius: '18px',
            bgcolor: '#0E141A',
            border: `1px solid ${night.line}`,
          }}
        >
          <RouteDrawing />
          <Box sx={{ position: 'absolute', top: 12, insetInlineStart: 12 }}>
            <LabelChip color={night.grey}>site-plan.dwg · Model</LabelChip>
          </Box>
          <Box sx={{ position: 'absolute', bottom: 12, insetInlineEnd: 12 }}>
            <LabelChip color={night.cyan}>Δ 24.311 m</LabelChip>
          </Box>
        </Box>
        <Box sx={{ mt: '12px', display: 'flex', gap: '8px' }}>
          {['DWG', 'DXF', 'OSNAP'].map((name, index) => (
            <FormatChip key={name} name={name} highlighted={index < 2} />
          ))}
        </Box>
      </Sample>
      <SlideCaption {...slideTexts.cad} />
    </>
  )
}

/**
 * The caller decides on the highlight, here by position in its list. Both states have a border of
 * 1 px and differ only in colour, so a highlighted chip is as large as a plain one.
 */
function FormatChip({ name, highlighted }: { name: string; highlighted: boolean }) {
  return (
    <Box
      dir="ltr"
      sx={{
        px: '13px',
        py: '9px',
        borderRadius: '10px',
        fontFamily: monospace,
        fontSize: 13,
        lineHeight: 1.3,
        color: highlighted ? night.amber : night.soft,
        bgcolor: night.plate,
        border: `1px solid ${highlighted ? 'rgba(246, 167, 59, 0.55)' : night.line}`,
      }}
    >
      {name}
    </Box>
  )
}

/**
 * Only the end is given, so the movement starts from the element's own place. Run as an endless
 * alternation, it rises 5 px in 3.2 s and sinks back in the next 3.2 s.
 */
const bob = keyframes({ to: { translate: '0 -5px' } })

/**
 * The delay follows the position: chips 0 to 4 start after 0, 350, 700, 1050 and 1400 ms, and chip
 * 5 begins at 0 again. It has to be an inline style, because the animation shorthand in the class
 * resets the delay to zero and only an inline value outranks it. With reduced motion the animation
 * is gone and the leftover delay has no effect. The first two entries of sampleFormats are the
 * highlighted ones, and names serve as keys, so they must differ.
 */
export function FormatsSlide() {
  const t = useText()
  return (
    <>
      <Sample>
        <Box
          sx={{
            px: '20px',
            py: '26px',
            display: 'flex',
            flexWrap: 'wrap',
            justifyContent: 'center',
            gap: '10px',
            borderRadius: '18px',
            bgcolor: night.panel,
            border: `1px solid ${night.line}`,
          }}
        >
          {sampleFormats.map((name, index) => (
            <Box
              key={name}
              // Neighbours move out of step.
              style={{ animationDelay: `${(index % 5) * 350}ms` }}
              sx={{
                animation: `${bob} 3.2s cubic-bezier(0.42, 0, 0.58, 1) infinite alternate`,
                [reducedMotion]: { animation: 'none' },
              }}
            >
              <FormatChip name={name} highlighted={index < 2} />
            </Box>
          ))}
        </Box>
        <Box sx={{ mt: '14px', display: 'flex', justifyContent: 'center', gap: '10px', fontSize: 13 }}>
          <span style={{ fontFamily: monospace, color: night.amber }}>⇅</span>
          <span style={{ color: night.grey }}>{t(texts.formatsCaption)}</span>
        </Box>
      </Sample>
      <SlideCaption {...slideTexts.formats} />
    </>
  )
}

/**
 * Each row derives its look from the single flag connected: bars, badge colour and badge text
 * change together. Name and address sit in bdi elements, so text of either direction keeps its own
 * order without disturbing the row around it. Names are the keys here and must be unique.
 */
export function ReceiversSlide() {
  const t = useText()
  return (
    <>
      <Sample>
        <Box sx={{ mb: '12px', display: 'flex', justifyContent: 'space-between', alignItems: 'center' }}>
          <LabelChip color={night.grey}>
            <BlinkingDot color={night.cyan} />
            SCANNING · BT
          </LabelChip>
          <Box dir="ltr" sx={{ fontFamily: monospace, fontSize: 11, color: night.dim }}>
            NMEA-0183 · RTCM 3.x
          </Box>
        </Box>
        <Box
          sx={{
            px: '16px',
            py: '4px',
            borderRadius: '18px',
            bgcolor: night.panel,
            border: `1px solid ${night.line}`,
          }}
        >
          {sampleReceivers.map(({ name, address, connected }, index) => {
            // The badge's background is made by appending 21 to this colour, which works only
            // while both colours are written as six hex digits. Hex 21 is 33 of 255, about 13
            // percent opacity.
            const color = connected ? night.green : night.amber
            return (
              <Box
                key={name}
                sx={{
                  py: '10px',
                  display: 'flex',
                  alignItems: 'center',
                  gap: '12px',
                  borderTop: index > 0 ? '1px solid rgba(255, 255, 255, 0.07)' : undefined,
                }}
              >
                <SignalBars connected={connected} />
                <Box sx={{ flex: 1, minWidth: 0 }}>
                  <bdi style={{ display: 'block', fontSize: 14.5, fontWeight: 600 }}>{name}</bdi>
                  <bdi style={{ display: 'block', fontFamily: monospace, fontSize: 11, color: night.dim }}>
                    {address}
                  </bdi>
                </Box>
                <Box
                  sx={{
                    px: '11px',
                    py: '4px',
                    borderRadius: 99,
                    fontSize: 12,
                    fontWeight: 600,
                    color,
                    bgcolor: `${color}21`,
                  }}
                >
                  {t(connected ? texts.connected : texts.pair)}
                </Box>
              </Box>
            )
          })}
        </Box>
        <Box sx={{ mt: '12px', textAlign: 'center', fontSize: 12.5, color: night.dim }}>
          {t(texts.receiversFootnote)}
        </Box>
      </Sample>
      <SlideCaption {...slideTexts.receivers} />
    </>
  )
}

/**
 * Connected gives three full green bars. Otherwise all are dim and the third, index 2, fades to
 * 0.4, which reads as a weaker signal. The bars stand on a common base line through flex-end, and
 * the fixed direction keeps the shortest at the left.
 */
function SignalBars({ connected }: { connected: boolean }) {
  return (
    <Box
      dir="ltr"
      sx={{
        flex: 'none',
        width: 34,
        height: 34,
        pb: '9px',
        display: 'flex',
        justifyContent: 'center',
        alignItems: 'flex-end',
        gap: '2.5px',
        borderRadius: '10px',
        bgcolor: night.plate,
        border: `1px solid ${night.line}`,
      }}
    >
      {[6, 10, 14].map((height, index) => (
        <Box
          key={height}
          sx={{
            width: 3,
            height,
            borderRadius: '1px',
            bgcolor: connected ? night.green : night.dim,
            opacity: connected || index < 2 ? 1 : 0.4,
          }}
        />
      ))}
    </Box>
  )
}
