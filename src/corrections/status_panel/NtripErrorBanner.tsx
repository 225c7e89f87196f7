/*
 * Puts a page title and a fault notice in the same grid cell and slides between them. The kind of
 * the current status picks the notice's texts; a kind without texts stops the timer, and the title
 * stays. The timer hook only switches a flag, and the flag moves both boxes through inline styles,
 * so the children stay mounted all the while.
 */
import ReportProblem from '@mui/icons-material/ReportProblemOutlined'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { type ReactNode, useEffect, useState } from 'react'
import type { Text } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { atMostLines, reducedMotion } from '../../app/ui/theme.tsx'
import { ntripFaultTexts } from '../correctionFaults.ts'
import { ntripStatus } from '../correctionState.ts'

/**
 * Counted from one showing to the next, so the title is back for 7 s in between.
 */
const REPEAT_MS = 10_000
/**
 * Must stay below REPEAT_MS: the timer hook remembers only its latest timeout.
 */
const SHOWN_MS = 3000
const slide = 'translate 320ms cubic-bezier(0.215, 0.61, 0.355, 1), opacity 320ms linear'

/**
 * Stands around the title of a page about corrections: while the caster refuses the login, the account is in use or
 * nothing comes, the reason takes the title's place for 3 s in every 10.
 */
export function NtripErrorBanner({ children }: { children: ReactNode }) {
  const { kind } = useValue(ntripStatus)
  const texts = ntripFaultTexts[kind]
  const isShown = useRepeatedly(texts !== undefined)
  // While it slides away it keeps its words.
  const [lastTexts, setLastTexts] = useState(texts)
  // Set while rendering, so React renders again at once with the new words. The comparison ends
  // this after one round, because the table gives the same object for the same kind.
  if (texts && texts !== lastTexts) setLastTexts(texts)

  const [content, message] = [
    { translate: isShown ? '0 70%' : '0 0', opacity: isShown ? 0 : 1 },
    { translate: isShown ? '0 0' : '0 -80%', opacity: isShown ? 1 : 0 },
  ]
  return (
    <Box sx={{ display: 'grid', alignItems: 'center', overflow: 'hidden', '& > *': { gridArea: '1 / 1' } }}>
      <Box
        sx={{ minWidth: 0, transition: slide, [reducedMotion]: { transition: 'none' } }}
        style={{ ...content, pointerEvents: isShown ? 'none' : undefined }}
      >
        {children}
      </Box>
      <Box
        role="status"
        aria-hidden={!isShown}
        sx={{
          minWidth: 0,
          pointerEvents: 'none',
          transition: slide,
          [reducedMotion]: { transition: 'none' },
        }}
        style={message}
      >
        {lastTexts && <NtripFaultBannerContent {...lastTexts} />}
      </Box>
    </Box>
  )
}

/** True for a while at once and then again and again, as long as there is a reason. */
function useRepeatedly(isReason: boolean): boolean {
  const [isShown, setIsShown] = useState(false)
  // Depends on the flag alone: a change from one fault to another swaps the words but does not
  // restart the rhythm of 0 to 3 s, 10 to 13 s and so on.
  useEffect(() => {
    if (!isReason) return
    let hide: ReturnType<typeof setTimeout>
    const show = (): void => {
      setIsShown(true)
      hide = setTimeout(() => setIsShown(false), SHOWN_MS)
    }
    show()
    const repeat = setInterval(show, REPEAT_MS)
    // The pending timeout is cancelled here, so the flag has to be lowered by hand; otherwise the
    // notice would stay after its reason has gone.
    return () => {
      clearInterval(repeat)
      clearTimeout(hide)
      setIsShown(false)
    }
  }, [isReason])
  return isShown
}

function NtripFaultBannerContent({ title, hint }: { title: Text; hint: Text }) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.75, minHeight: 52 }}>
      <ReportProblem
        aria-hidden
        sx={{ fontSize: 24, color: '#FFB74D', '@media (max-width: 400px)': { display: 'none' } }}
      />
      <Box sx={{ minWidth: 0 }}>
        <Typography
          sx={{ ...atMostLines(1), fontSize: '0.82rem', fontWeight: 700, lineHeight: 1.25, color: '#FFB74D' }}
        >
          {t(title)}
        </Typography>
        <Typography sx={{ ...atMostLines(2), fontSize: '0.76rem', lineHeight: 1.25 }}>{t(hint)}</Typography>
      </Box>
    </Box>
  )
}
