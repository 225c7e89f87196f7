/*
 * Shows the plots, gauges and tilt and stakeout graphics of measuring side by side, fed with fixed
 * sample values that cover ordinary and extreme states. The samples are computed once when the
 * module loads, without randomness, so the page looks the same each time and a change in a graphic
 * stands out. Only the position card and the tilt dialog bring in something beyond these samples.
 */
import Box from '@mui/material/Box'
import { showMessage } from '../../app/messages.ts'
import { tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { Sparkline } from '../../app/ui/Sparkline.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { BubbleFace } from '../../survey/graphics/BubbleFace.tsx'
import { EpochScatter, ToleranceScatter } from '../../survey/graphics/EpochScatter.tsx'
import { ArcGauge, RingProgress } from '../../survey/graphics/Gauges.tsx'
import { CutFillGauge, DialRings, SurfaceIcon } from '../../survey/graphics/StakeoutGraphics.tsx'
import { TiltCalibrationDial } from '../../survey/graphics/TiltCalibrationDial.tsx'
import { PositionInfoCard } from '../../survey/PositionInfoCard.tsx'
import { LEVEL_RING } from '../../survey/tilt/bubble.ts'
import { showTiltInitDialog } from '../../survey/tilt/TiltInitDialog.tsx'

/**
 * Centre of the scatter plot and origin from which the sample offsets are turned into degrees.
 */
const mean = { latDeg: 35.7, lonDeg: 51.3 }
/** Two sessions around the mean, in metres. */
const offsets = Array.from({ length: 20 }, (_, index) => ({
  eastM: 0.011 * Math.sin(index * 2.4) + (index < 10 ? 0.004 : -0.004),
  northM: 0.009 * Math.cos(index * 1.7),
  session: index < 10 ? 0 : 1,
}))
/**
 * The same offsets as positions, divided by the metres in a degree of latitude and longitude near
 * 35.7° north. Index 0 is 4 mm east and 9 mm north, so it adds about 0.000000044° and
 * 0.000000081°. The first ten epochs are shifted 4 mm east and the last ten 4 mm west, which sets
 * the sessions 8 mm apart. A new mean latitude needs a new longitude factor.
 */
const epochs = offsets.map(({ eastM, northM, session }) => ({
  latDeg: mean.latDeg + northM / 110_956,
  lonDeg: mean.lonDeg + eastM / 90_502,
  session,
}))
/**
 * Holds zeros and a peak of 700, which stays below the sparkline's full scale of 760.
 */
const rates = [0, 120, 380, 420, 360, 500, 700, 380, 410, 390, 0, 260]

/**
 * One layout for the rows of graphics. They wrap on a narrow screen instead of shrinking.
 */
const row = { display: 'flex', flexWrap: 'wrap', justifyContent: 'space-evenly', gap: 2, p: 2 }

/** Plots, gauges and dialogs of measuring on one page. */
export default function SurveyBlocksScreen() {
  // The samples aim at the edges. The gauges show empty, part and full. The cut values are beyond
  // the 0.25 m range, inside the 0.02 m tolerance, on the negative side and unknown, where
  // undefined needs a key of its own. The bubble is level, off level and absent. In the tolerance
  // plot isWithin looks at the east offset alone: index 0 at 4 mm passes, index 6 at about 14.6 mm
  // does not. The dialog's result is turned into text, so even false or undefined gives a readable
  // message.
  return (
    <Screen title={tr('Survey blocks', 'اجزای برداشت')}>
      <SectionCard>
        <ValueRow
          title={tr('Tilt sensor initialization', 'مقداردهی اولیه سنسور شیب')}
          onClick={async () => showMessage(String(await showTiltInitDialog()))}
        />
      </SectionCard>
      <PositionInfoCard />
      <SectionCard title={tr('Epochs', 'اپک‌ها')}>
        <Box sx={row}>
          <EpochScatter epochs={epochs} mean={mean} planeLimitM={0.03} />
          <ToleranceScatter
            epochs={offsets.map((offset) => ({ ...offset, isWithin: Math.abs(offset.eastM) < 0.012 }))}
            toleranceM={0.015}
            rangeM={0.02}
          />
        </Box>
      </SectionCard>
      <SectionCard title={tr('Gauges', 'نشانگرها')}>
        <Box sx={row}>
          {[0, 0.35, 1].map((value) => (
            <ArcGauge key={value} value={value} color={colors.success}>
              {Math.round(value * 100)}%
            </ArcGauge>
          ))}
          <RingProgress value={0.4} color={colors.primary}>
            <strong>4.0 KB</strong>
          </RingProgress>
          <Sparkline samples={rates} fullScale={760} color={colors.success} width={108} height={40} />
        </Box>
      </SectionCard>
      <SectionCard title={tr('Tilt', 'شیب')}>
        <Box sx={row}>
          <BubbleFace bubble={{ x: 0.04, y: 0.05, isLevel: true }} levelRing={LEVEL_RING} size={82} />
          <BubbleFace bubble={{ x: 1, y: 0, isLevel: false }} levelRing={LEVEL_RING} size={82} />
          <BubbleFace bubble={undefined} levelRing={LEVEL_RING} size={82} />
          <TiltCalibrationDial
            isRunning
            state={{
              currentSectorBearingDeg: 90,
              currentSector: 1,
              sectorPercent: [64, 30, 0, 0],
              tiltDirectionDeg: 80,
              tiltDeg: 12,
              binMask: 'F0F00FF000000000',
            }}
          />
        </Box>
      </SectionCard>
      <SectionCard title={tr('Stakeout', 'پیاده‌سازی')}>
        <Box sx={row}>
          {[0.3, 0.01, -0.12, undefined].map((cutM) => (
            <CutFillGauge key={cutM ?? 'unknown'} cutM={cutM} rangeM={0.25} toleranceM={0.02} />
          ))}
          <DialRings color={colors.primary} />
          <SurfaceIcon />
        </Box>
      </SectionCard>
    </Screen>
  )
}
