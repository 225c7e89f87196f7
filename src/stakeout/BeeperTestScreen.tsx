/*
 * Simulates the approach to a stakeout point: a slider stands for the distance, and the tone and a
 * lamp answer as the profile demands. Profile, distance and the sound switch are local state. From
 * them beepPeriodForDistance yields the period for lamp and text, while useTone gives the same
 * profile and distance to the sound controller. Switching the sound off is done by passing
 * undefined as distance, which silences all three at once.
 */
import SettingsBackupRestore from '@mui/icons-material/SettingsBackupRestore'
import VolumeOff from '@mui/icons-material/VolumeOff'
import VolumeUp from '@mui/icons-material/VolumeUp'
import Box from '@mui/material/Box'
import { useEffect, useRef, useState } from 'react'
import { clamp } from '../app/numbers.ts'
import { joinTexts, ltrText, type Text, tr } from '../app/texts.ts'
import { SectionCard } from '../app/ui/cards.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { SliderRow, SwitchRow } from '../app/ui/rows.tsx'
import { IconAction, Screen } from '../app/ui/Screen.tsx'
import { colors, textColorOn, tint } from '../app/ui/theme.tsx'
import { formatDistanceCmOrM } from '../geodesy/measurements.ts'
import {
  approachTone,
  type BeeperProfile,
  beepPeriodForDistance,
  StakeoutSoundController,
} from './approachTone.ts'
import { deviceSounds } from './guidanceSounds.ts'
import { stakeoutPreferences } from './stakeoutPreferences.ts'

/**
 * How long the lamp stays lit for one beep. At periods shorter than this it does not go dark
 * between beats.
 */
const FLASH_MS = 90

/**
 * A function and not a constant, so that opening the page and restoring defaults both take the
 * remind range as it is at that moment.
 */
const defaults = (): BeeperProfile => ({
  ...approachTone,
  farDistance: stakeoutPreferences.value.remindRangeM,
})

/** The farthest distance that can be tried. */
const farthestM = (farDistance: number) => Math.max(1.5 * farDistance, 0.5)

const inMilliseconds = (value: number) => `${Math.round(value)} ms`

/** Lets the surveyor hear the approach to a target without walking. Nothing of it is kept. */
export default function BeeperTestScreen() {
  const t = useText()
  // The function itself is passed, so React calls it for the first render only.
  const [profile, setProfile] = useState(defaults)
  // Starts a little outside the range, so the first move inwards crosses its edge. With a range of
  // 2 m that is 2.5 m, within the slider's end at 3 m.
  const [distance, setDistance] = useState(1.25 * profile.farDistance)
  const [isOn, setOn] = useState(true)
  const period = beepPeriodForDistance(profile, isOn ? distance : undefined)
  useTone(profile, isOn ? distance : undefined)

  // Changes to the profile go through here because the distance slider's end depends on the range.
  // If the range drops from 5 m to 1 m, the end falls from 7.5 m to 1.5 m, and a distance of 6 m
  // is pulled back to 1.5 m. Restoring defaults takes the same way, so it limits the distance but
  // does not reset it.
  function change(changes: Partial<BeeperProfile>): void {
    const next = { ...profile, ...changes }
    setProfile(next)
    setDistance(clamp(distance, 0, farthestM(next.farDistance)))
  }

  const simulatedDistance = tr('Simulated Distance', 'فاصله شبیه‌سازی‌شده')
  return (
    <Screen
      title={tr('Beeper Test', 'تست بیپ')}
      actions={
        <IconAction
          icon={SettingsBackupRestore}
          label={tr('Restore defaults', 'بازگردانی پیش‌فرض‌ها')}
          onClick={() => change(defaults())}
        />
      }
    >
      <Box sx={{ display: 'grid', justifyItems: 'center', gap: 0.5, py: 1 }}>
        <BeepLamp period={period} />
        <Box sx={{ fontSize: 34, fontWeight: 800, lineHeight: 1.2 }}>
          <bdi>{formatDistanceCmOrM(distance)}</bdi>
        </Box>
        <div role="status">{t(joinTexts(tr('Beep Period', 'بازه بیپ'), ': ', beeperPeriodText(period)))}</div>
      </Box>
      <SectionCard title={simulatedDistance}>
        <SliderRow
          title={simulatedDistance}
          value={distance}
          min={0}
          max={farthestM(profile.farDistance)}
          step={0.01}
          label={formatDistanceCmOrM}
          onChange={setDistance}
        />
        <SwitchRow
          title={isOn ? tr('Sounds On', 'صدا روشن') : tr('Sounds Off', 'صدا خاموش')}
          value={isOn}
          onChange={setOn}
        />
      </SectionCard>
      <SectionCard title={tr('Stakeout', 'پیاده‌سازی')}>
        <SliderRow
          title={tr('Remind Range', 'محدوده یادآوری')}
          value={profile.farDistance}
          min={0.1}
          max={5}
          step={0.1}
          label={formatDistanceCmOrM}
          onChange={(farDistance) => change({ farDistance })}
        />
        <SliderRow
          title={tr('On-Point Distance', 'فاصله روی نقطه')}
          value={profile.defaultNearDistance}
          min={0}
          max={0.1}
          step={0.005}
          label={formatDistanceCmOrM}
          onChange={(defaultNearDistance) => change({ defaultNearDistance })}
        />
        <SliderRow
          title={tr('Slow Beep Period', 'بازه بیپ آهسته')}
          value={profile.farPeriod}
          min={300}
          max={3000}
          step={50}
          label={inMilliseconds}
          onChange={(farPeriod) => change({ farPeriod })}
        />
        <SliderRow
          title={tr('Fast Beep Period', 'بازه بیپ سریع')}
          value={profile.nearPeriod}
          min={60}
          max={600}
          step={10}
          label={inMilliseconds}
          onChange={(nearPeriod) => change({ nearPeriod })}
        />
      </SectionCard>
    </Screen>
  )
}

/**
 * Undefined and 0 are opposites here: no sound at all, and a tone without pauses. A simple test
 * for truth would mix them up.
 */
function beeperPeriodText(period: number | undefined): Text {
  if (period === undefined) return tr('Silent', 'بی‌صدا')
  return period === 0 ? tr('Continuous', 'پیوسته') : ltrText(`${period} ms`)
}

/**
 * Two effects with different lifetimes. The first passes on each new profile or distance; the
 * second has only a cleanup and silences the controller when the page goes. Silencing in the first
 * would interrupt the sound with every move of a slider.
 */
function useTone(profile: BeeperProfile, distance: number | undefined): void {
  // Created through the state's initialiser, so one controller serves the page for its whole life
  // and keeps what it knows between updates.
  const [controller] = useState(() => new StakeoutSoundController(deviceSounds))
  useEffect(() => controller.update(profile, distance), [controller, profile, distance])
  useEffect(() => () => controller.silence(), [controller])
}

/** Flashes with each beep. */
function BeepLamp({ period }: { period: number | undefined }) {
  const lamp = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // Not a state: drawing the page anew with each flash would disturb a slider that is being moved.
    const light = (isLit: boolean) => lamp.current?.toggleAttribute('data-lit', isLit)
    // Lit at once when the period changes, without waiting for the first beat; dark when there is
    // none.
    light(period !== undefined)
    // Ends for undefined and for 0. The line before has already set the right lasting state: dark
    // when silent, lit when the tone is continuous.
    if (!period) return
    let off = setTimeout(light, FLASH_MS, false)
    // A timer of its own with the same period as the text; the sound does not drive it.
    const beat = setInterval(() => {
      light(true)
      // Drops a switch-off still pending from the beat before. At a period of 60 ms it would
      // otherwise fall 30 ms into the new flash and cut it short.
      clearTimeout(off)
      off = setTimeout(light, FLASH_MS, false)
    }, period)
    // Both timers must go when the period changes or the page closes, or an old rhythm would go on
    // beside the new one.
    return () => {
      clearInterval(beat)
      clearTimeout(off)
    }
  }, [period])
  const Icon = period === undefined ? VolumeOff : VolumeUp
  return (
    <Box
      ref={lamp}
      aria-hidden
      sx={{
        width: 56,
        height: 56,
        display: 'grid',
        placeItems: 'center',
        borderRadius: '50%',
        bgcolor: tint(colors.primary, period === undefined ? 6 : 15),
        color: colors.muted,
        transition: 'background-color 40ms',
        '&[data-lit]': { bgcolor: colors.primary, color: textColorOn(colors.primary) },
      }}
    >
      <Icon />
    </Box>
  )
}
