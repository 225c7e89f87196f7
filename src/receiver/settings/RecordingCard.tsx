/*
 * Draws one card for a running recording, with a file name, a detail line, a clock and a warning
 * about lost frames. The card keeps no state: each render works from the progress it is handed,
 * and `detailText` picks the one detail that tells most. Missing fields are normal, since each
 * part has its own fallback or is left out.
 */
import FiberManualRecord from '@mui/icons-material/FiberManualRecord'
import Box from '@mui/material/Box'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { formatElapsedHms } from '../../app/dates.ts'
import { formatByteSize } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'

/** Raw data that is being recorded, as far as the receiver tells. */
export interface RecordingProgress {
  file?: string
  /** Milliseconds since 1970. */
  startedMs?: number
  elapsedS?: number
  remainingS?: number
  /** Room in the receiver. */
  freeMb?: number
  /** For data that comes to this device. */
  stream?: { frames: number; bytes: number; lostFrames: number }
}

/** Shown while a receiver records raw data. */
export function RecordingCard(progress: RecordingProgress) {
  const t = useText()
  const { file, elapsedS, remainingS, stream } = progress
  // No stream and a stream without losses both give 0, which hides the warning.
  const lost = stream?.lostFrames ?? 0
  return (
    <Paper
      variant="outlined"
      sx={{ borderRadius: '18px', p: 1.75, gap: 1.25, display: 'flex', alignItems: 'center' }}
    >
      <FiberManualRecord aria-hidden color="error" sx={{ fontSize: 18 }} />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Typography variant="subtitle1" component="p" sx={{ overflowWrap: 'anywhere' }}>
          {t(tr('Recording', 'در حال ثبت'))} <bdi>{file}</bdi>
        </Typography>
        <Typography variant="body2" color="textSecondary">
          {t(detailText(progress))}
        </Typography>
        {lost > 0 && (
          <Typography variant="body2" color="error" role="alert">
            {t(
              tr(
                `${lost} frame(s) lost — the file will have gaps`,
                `${lost} فریم از دست رفت — فایل ناپیوسته خواهد بود`,
              ),
            )}
          </Typography>
        )}
      </Box>
      <Typography dir="ltr" component="bdi" sx={{ fontWeight: 700, whiteSpace: 'nowrap' }}>
        {elapsedS === undefined ? '—' : formatElapsedHms(elapsedS)}
        {remainingS !== undefined && `  ·  -${formatElapsedHms(remainingS)}`}
      </Typography>
    </Paper>
  )
}

/**
 * The first match wins: stream counters, then start time, then free room. The checks compare with
 * undefined, so a `freeMb` of 0 still reads "0 MB free".
 */
function detailText({ startedMs, elapsedS, freeMb, stream }: RecordingProgress): Text {
  if (stream) {
    const { frames, bytes } = stream
    // The invisible marks U+2066 and U+2069 keep the size left to right inside Persian text; they
    // must stay paired.
    return joinTexts(tr(`${frames} frames`, `${frames} فریم`), '  ·  \u2066', formatByteSize(bytes), '\u2069')
  }
  if (startedMs !== undefined) {
    // The ISO string is always in UTC, and characters 11 to 18 are its time: 45296000 ms gives
    // "1970-01-01T12:34:56.000Z", so "12:34:56".
    const clock = new Date(startedMs).toISOString().slice(11, 19)
    return tr(`started ${clock} UTC`, `شروع: \u2066${clock} UTC\u2069`)
  }
  if (freeMb !== undefined) {
    return tr(`${freeMb.toFixed(0)} MB free`, `\u2066${freeMb.toFixed(0)} MB\u2069 فضای خالی`)
  }
  // Once the clock runs there is nothing to wait for, so the line stays empty.
  return elapsedS === undefined ? tr('waiting for the receiver…', 'در انتظار گیرنده…') : ''
}
