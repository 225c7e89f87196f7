/*
 * Edits the factor that turns lengths in the grid into lengths on the ground, kept in the draft's
 * `gridToGround` group beside the switch for its use. The factor is typed in, or computed in two
 * steps: Calculate derives scale factors for a place from the draft's projection and ellipsoid,
 * and Apply copies the combined one into the draft. Place, result and warning are local state that
 * the draft never sees. Moving the place drops the result, so Apply cannot store a factor that was
 * computed for another place.
 */
import CalculateOutlined from '@mui/icons-material/CalculateOutlined'
import MyLocation from '@mui/icons-material/MyLocation'
import { useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Notice, SectionCard } from '../../app/ui/cards.tsx'
import { useValue } from '../../app/ui/hooks.tsx'
import { SwitchRow, ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { buildProjString } from '../../geodesy/coordinateSystem.ts'
import type { GeodeticPosition } from '../../geodesy/coordinates.ts'
import {
  combinedScaleFactors,
  makeScaleFactorCalculator,
  type ScaleFactors,
} from '../../geodesy/scaleFactors.ts'
import { lastEpoch, livePosition } from '../../receiver/link/epochs.ts'
import { AngleRow, type Draft, GridInForceNote, metresText, NumberRow, useDraftGroup } from './editorRows.tsx'

const COMBINED_FACTORS = tr('Combined Factors', 'ضرایب ترکیبی')

/** The factor between lengths in the grid and on the ground: typed, or computed for a place. */
export function GridToGroundPage({ title, draft }: { title: Text; draft: Draft }) {
  // Both come from the draft and not from a saved system, so a calculation already follows edits
  // that are not confirmed yet.
  const { ellipsoid, projection } = useValue(draft)
  const [{ use, cf }, change] = useDraftGroup(draft, 'gridToGround')
  // Begins at the origin latitude and central meridian of the projection, at height 0. React uses
  // this value on the first render only, so later edits of the projection don't move the place.
  const [place, setPlace] = useState<GeodeticPosition>({
    latDeg: projection.lat0,
    lonDeg: projection.cm,
    heightM: 0,
  })
  // Undefined until a calculation succeeds; that also keeps Apply disabled and the result card
  // hidden.
  const [result, setResult] = useState<ScaleFactors>()
  const [notice, setNotice] = useState<{ title: Text; text: Text }>()

  /** Factors belong to the place that they were computed for. */
  function moveTo(changed: Partial<GeodeticPosition>): void {
    // Spreads the `place` of the current render. Two calls in one handler would both start from
    // the same old place and the second would undo the first, so values that change together must
    // come in one call.
    setPlace({ ...place, ...changed })
    setResult(undefined)
    setNotice(undefined)
  }

  function takeCurrentPosition(): void {
    // Read at the moment of the tap. The page doesn't subscribe to the position, so the place
    // stays put while the receiver moves.
    const position = livePosition.value
    if (!position) {
      setNotice({
        title: CANNOT_CALCULATE,
        text: tr('No position fix yet', 'هنوز موقعیتی دریافت نشده است'),
      })
      // Leaves place and result as they were; only the warning is new.
      return
    }
    const { latDeg, lonDeg } = position
    // Undefined both without an epoch and when the epoch has no ellipsoidal height.
    const heightM = lastEpoch.value?.ellipsoidalHeightM
    // Has to run before the notice below, because `moveTo` clears the notice. With 1200 typed in
    // and no height from the receiver, latitude and longitude change and the height stays 1200.
    moveTo({ latDeg, lonDeg, heightM: heightM ?? place.heightM })
    if (heightM === undefined) {
      setNotice({
        title: tr('Height not changed', 'ارتفاع تغییر نکرد'),
        text: tr(
          'The receiver does not tell the height above the ellipsoid. Type it in.',
          'گیرنده ارتفاع نسبت به بیضوی را نمی‌دهد. آن را وارد کنید.',
        ),
      })
    }
  }

  function calculate(): void {
    // Undefined when no calculator can be made from the projection; the result is then emptied and
    // the warning takes its place.
    const calculator = makeScaleFactorCalculator(buildProjString(projection, ellipsoid))
    setResult(calculator && combinedScaleFactors(calculator, place))
    // Success removes an older warning too, such as the one about the unchanged height.
    setNotice(
      calculator
        ? undefined
        : {
            title: CANNOT_CALCULATE,
            text: tr('This projection cannot be evaluated', 'این تصویر قابل ارزیابی نیست'),
          },
    )
  }

  function apply({ combinedFactor }: ScaleFactors): void {
    // Applying also switches the factor on. The draft gets the unrounded number; the eight
    // decimals are for the message only.
    change({ use: true, cf: combinedFactor })
    const factor = combinedFactor.toFixed(8)
    showMessage(tr(`Combined factor ${factor} set`, `ضریب ترکیبی ${factor} تنظیم شد`))
  }

  return (
    <Screen
      title={title}
      footer={
        <ActionBar>
          <MainActionButton icon={CalculateOutlined} label={tr('Calculate', 'محاسبه')} onClick={calculate} />
          <MainActionButton
            label={tr('Apply', 'اعمال')}
            disabled={!result}
            onClick={() => result && apply(result)}
          />
        </ActionBar>
      }
    >
      <SectionCard>
        <SwitchRow title={tr('Use', 'استفاده')} value={use} onChange={(isUsed) => change({ use: isUsed })} />
        <NumberRow
          title={COMBINED_FACTORS}
          value={cf}
          shown={cf.toFixed(8)}
          help={tr('ground = grid ÷ factor', 'زمین = شبکه ÷ ضریب')}
          above={0}
          onChange={(value) => change({ cf: value })}
        />
      </SectionCard>
      <GridInForceNote />
      <SectionCard icon={CalculateOutlined} title={tr('Calculate from a position', 'محاسبه از یک موقعیت')}>
        <AngleRow
          kind="latitude"
          title={tr('Latitude', 'عرض جغرافیایی')}
          value={place.latDeg}
          onChange={(latDeg) => moveTo({ latDeg })}
        />
        <AngleRow
          kind="longitude"
          title={tr('Longitude', 'طول جغرافیایی')}
          value={place.lonDeg}
          onChange={(lonDeg) => moveTo({ lonDeg })}
        />
        <NumberRow
          title={tr('Ellipsoidal Height', 'ارتفاع بیضوی')}
          value={place.heightM}
          shown={metresText(place.heightM)}
          unit="m"
          help={tr('above the ellipsoid, not the geoid', 'نسبت به بیضوی، نه ژئوئید')}
          onChange={(heightM) => moveTo({ heightM })}
        />
        <ValueRow
          icon={MyLocation}
          title={tr('Use current position', 'استفاده از موقعیت فعلی')}
          onClick={takeCurrentPosition}
        />
      </SectionCard>
      {notice && <Notice kind="warning" {...notice} />}
      {result && <Result factors={result} />}
    </Screen>
  )
}

/**
 * Declared below the component that uses it. That works because the handlers read it on a tap,
 * when the whole module has been evaluated.
 */
const CANNOT_CALCULATE = tr('Cannot calculate', 'امکان محاسبه نیست')

function Result({ factors }: { factors: ScaleFactors }) {
  // Ground is grid divided by the factor: with 0.9996, 1000 / 0.9996 gives 1000.400 m.
  const groundM = (1000 / factors.combinedFactor).toFixed(3)
  return (
    <SectionCard
      title={tr('Converted result', 'نتیجه تبدیل')}
      note={tr(
        `1000 m on the grid is ${groundM} m on the ground.`,
        `۱۰۰۰ متر روی شبکه برابر ${groundM} متر روی زمین است.`,
      )}
    >
      <ValueRow title={tr('Elevation Factor', 'ضریب ارتفاعی')} value={factors.elevationFactor.toFixed(10)} />
      <ValueRow title={tr('Grid Factor', 'ضریب شبکه')} value={factors.gridFactor.toFixed(10)} />
      <ValueRow title={COMBINED_FACTORS} value={factors.combinedFactor.toFixed(10)} />
    </SectionCard>
  )
}
