import Box from '@mui/material/Box'
import { useRef } from 'react'
import { fixedText } from '../app/numbers.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { useClock, useText, useValue } from '../app/ui/hooks.tsx'
import { colors } from '../app/ui/theme.tsx'
import { initialBearingDegrees } from '../geodesy/distance.ts'
import { formatDistanceCmOrM } from '../geodesy/measurements.ts'
import { positionAgeS } from '../receiver/link/epochs.ts'
import { heightReferenceNames, siteHeightReference } from '../survey/heights.ts'
import { receiverObstacle } from '../survey/receiverObstacle.ts'
import { StakeoutDirectionDial } from './DirectionDial.tsx'
import type { Guidance } from './guidance.ts'
import type { GuidanceRun, GuidanceState } from './guidanceRun.ts'
import { heightState, heightStateTexts } from './heightState.ts'
import { stakeoutPreferences } from './stakeoutPreferences.ts'

export interface StakeValue {
  label: Text
  value: string
}

/** What a kind of target says in the panel. */
export interface GuidanceTexts {
  /** In place of the distance, once the target is reached. */
  reached: Text
  /** Under it. */
  hint: (guidance: Guidance, isReached: boolean) => Text
  values: (guidance: Guidance) => StakeValue[]
}

/** How much, whichever way: the label says which. */
export const metresText = (value: number) => `${Math.abs(value).toFixed(3)} m`

/** A height or a station, which may lie below 0. */
export const levelText = (value: number) => `${fixedText(value, 3)} m`

/** Names what the heights are counted from: nobody told it of a typed or imported one. */
export function cutFillValue(cutM: number | undefined): StakeValue {
  if (cutM === undefined) return { label: tr('Fill / Cut', 'خاک‌ریزی / خاک‌برداری'), value: '—' }
  const label = joinTexts(
    heightStateTexts[heightState(cutM)],
    ' · ',
    heightReferenceNames[siteHeightReference()],
  )
  return { label, value: metresText(cutM) }
}

const DIAL_PX = 96
const ON_TARGET = '#4CAF50'

/** Which way and how far, to be read at arm's length; or why nobody can tell. */
export function GuidancePanel({
  run,
  texts,
  noTarget,
}: {
  run: GuidanceRun
  texts: GuidanceTexts
  noTarget?: Text
}) {
  const state = useValue(run.state)
  const { toleranceM } = useValue(stakeoutPreferences)
  const { epoch, guidance } = state
  const onTarget = guidance !== undefined && guidance.distanceM <= toleranceM
  const section = useRef<HTMLElement>(null)
  return (
    <Box
      ref={section}
      component="section"
      // The map keeps its size when the position is lost.
      style={{ minHeight: guidance ? undefined : section.current?.offsetHeight }}
      sx={{
        display: 'grid',
        alignItems: 'center',
        containerType: 'inline-size',
        px: 1.5,
        py: 1.25,
        pb: 'max(10px, env(safe-area-inset-bottom))',
        bgcolor: onTarget ? ON_TARGET : 'background.paper',
        color: onTarget ? '#000' : 'text.primary',
        borderTop: 1,
        borderColor: 'divider',
      }}
    >
      {epoch && guidance ? (
        <Way
          guidance={guidance}
          texts={texts}
          onTarget={onTarget}
          bearingDeg={initialBearingDegrees(epoch, guidance.to)}
        />
      ) : epoch && noTarget ? (
        <GuidanceNotice title={noTarget} />
      ) : (
        <NoPosition state={state} />
      )}
    </Box>
  )
}

function Way({
  guidance,
  texts,
  onTarget,
  bearingDeg,
}: {
  guidance: Guidance
  texts: GuidanceTexts
  onTarget: boolean
  bearingDeg: number
}) {
  const t = useText()
  const color = onTarget ? '#000' : colors.primary
  const headline = onTarget ? t(texts.reached) : formatDistanceCmOrM(guidance.distanceM)
  // Plain elements where something changes with each epoch: a slow phone draws them in half the time.
  return (
    <div>
      <div style={{ display: 'flex', alignItems: 'center', gap: 16 }}>
        <StakeoutDirectionDial bearingDeg={bearingDeg} color={color} onTarget={onTarget} size={DIAL_PX} />
        <div style={{ flex: 1, minWidth: 0 }}>
          <LargeText text={headline} maxPx={60} color={color} />
          <div style={{ fontSize: 17, fontWeight: 600, lineHeight: 1.3 }}>
            {t(texts.hint(guidance, onTarget))}
          </div>
        </div>
      </div>
      <Box
        sx={{
          mt: 1,
          display: 'grid',
          gap: '6px 12px',
          gridTemplateColumns: 'repeat(2, minmax(0, 1fr))',
          '@container (min-width: 620px)': { gridTemplateColumns: 'repeat(4, minmax(0, 1fr))' },
        }}
      >
        {texts.values(guidance).map(({ label, value }, index) => (
          <div key={index}>
            <div style={{ fontSize: 14, lineHeight: 1.3, color: onTarget ? undefined : colors.muted }}>
              {t(label)}
            </div>
            <LargeText text={value} maxPx={30} />
          </div>
        ))}
      </Box>
    </div>
  )
}

/**
 * As large as its place allows; numbers keep their order in both languages. Its own size does not hang on the text,
 * so that another number moves nothing around it.
 */
export function LargeText({ text, maxPx, color }: { text: string; maxPx: number; color?: string }) {
  // A digit is not quite six tenths as wide as it is high.
  const fontSize = `min(${maxPx}px, ${Math.round(170 / text.length)}cqi)`
  return (
    <div style={{ height: 1.15 * maxPx, containerType: 'size', color }}>
      <div style={{ fontSize, fontWeight: 800, lineHeight: 1.15, whiteSpace: 'nowrap' }}>
        <bdi>{text}</bdi>
      </div>
    </div>
  )
}

/** A position that is gone, old or not that of the mark guides nobody. */
export function NoPosition({ state: { obstacle, lastEpochMs } }: { state: GuidanceState }) {
  const nowMs = useClock(1000)
  const sinceS = lastEpochMs === undefined ? 0 : Math.max(0, Math.round((nowMs - lastEpochMs) / 1000))
  // Positions that come late are older than the time since they came; without a link, nobody tells their age.
  const ageS = useValue(positionAgeS) || sinceS
  return (
    <GuidanceNotice
      title={tr('Waiting for position...', 'در انتظار موقعیت…')}
      text={obstacle ?? receiverObstacle()}
      detail={ageS > 0 ? tr(`Last position ${ageS} s ago`, `آخرین موقعیت ${ageS} ثانیه پیش`) : undefined}
    />
  )
}

export function GuidanceNotice({ title, text, detail }: { title: Text; text?: Text; detail?: Text }) {
  const t = useText()
  return (
    <Box sx={{ minHeight: 130, display: 'grid', alignContent: 'center', gap: 0.5, textAlign: 'center' }}>
      <div role="status">
        <Box sx={{ fontSize: 24, fontWeight: 700 }}>{t(title)}</Box>
        {text && <Box sx={{ fontSize: 17, fontWeight: 600, color: 'error.main' }}>{t(text)}</Box>}
      </div>
      {detail && <Box sx={{ fontSize: 17, color: 'text.secondary' }}>{t(detail)}</Box>}
    </Box>
  )
}
