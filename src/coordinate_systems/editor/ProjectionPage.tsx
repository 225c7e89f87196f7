/*
 * Edits the projection group of the draft: its mode, its central meridian and the parameters that
 * the mode calls for. The mode decides which rows are drawn, and each row writes its one value
 * back through the same `change`, which merges it into the group. Because hidden values are not
 * cleared, switching the mode back and forth loses nothing. The central meridian can also be taken
 * from the current position, by way of the UTM zone around it.
 */
import MyLocation from '@mui/icons-material/MyLocation'
import Box from '@mui/material/Box'
import { showMessage } from '../../app/messages.ts'
import { ltrText, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { ChoiceRow } from '../../app/ui/rows.tsx'
import { IconAction } from '../../app/ui/Screen.tsx'
import { type ProjectionMode, projectionModes } from '../../geodesy/coordinateSystem.ts'
import { utmZoneFromLatLon, utmZoneLabel } from '../../geodesy/utm.ts'
import { livePosition } from '../../receiver/link/epochs.ts'
import { AngleRow, angleText, type Draft, metresText, NumberRow, useDraftGroup } from './editorRows.tsx'

/**
 * The choices appear in the order of the keys in `projectionModes`. The cast is needed because
 * `Object.keys` returns plain strings.
 */
const modes = Object.keys(projectionModes) as ProjectionMode[]

/** The projection and the parameters that it has; those of the others stay as they are. */
export function ProjectionPage({ draft }: { draft: Draft }) {
  const [projection, change] = useDraftGroup(draft, 'projection')
  const { mode, cm, lat0, fn, fe, k, h, sp1, sp2 } = projection
  // Decided by the `proj` entry of the mode and not by the mode's own name. For UTM only the mode
  // and the central meridian are offered.
  const isUtm = projectionModes[mode].proj === 'utm'

  // Sets the meridian of the UTM zone that holds the position, not the longitude of the position
  // itself. It works in every mode, since the button stands outside the UTM condition. Without a
  // fix the draft stays untouched.
  function setCentralMeridianFromPosition(): void {
    const position = livePosition.value
    if (!position) {
      showMessage(tr('No position fix yet', 'هنوز موقعیتی دریافت نشده است'))
      return
    }
    const zone = utmZoneFromLatLon(position)
    // Zones are 6° wide and zone 1 is centred on 177° W: zone 1 gives 6 - 183 = -177, zone 39
    // gives 234 - 183 = 51, and zone 60 gives 177.
    const meridian = zone.zone * 6 - 183
    change({ cm: meridian })
    // The message names angle and zone together, so the user can see which zone was found. In the
    // Persian text both pass through `ltrText`, as they are left-to-right pieces in a
    // right-to-left sentence.
    const [angle, label] = [angleText('longitude', meridian), utmZoneLabel(zone)]
    showMessage(
      tr(
        `Central meridian set to ${angle}  ·  ${label}`,
        `نصف‌النهار مرکزی روی ${ltrText(angle)} تنظیم شد  ·  ${ltrText(label)}`,
      ),
    )
  }

  // Outside UTM, `lambert2SP` shows two standard parallels where the other modes show the
  // projection scale, which must be greater than 0.
  return (
    <SectionCard>
      <ChoiceRow
        title={tr('Projection Mode', 'حالت تصویر')}
        value={mode}
        items={modes}
        label={(item) => projectionModes[item].label}
        onChange={(item) => change({ mode: item })}
      />
      <Box sx={{ display: 'flex', alignItems: 'center', paddingInlineEnd: 0.5 }}>
        <AngleRow
          kind="longitude"
          title={tr('Central Meridian', 'نصف‌النهار مرکزی')}
          value={cm}
          onChange={(value) => change({ cm: value })}
        />
        <IconAction
          icon={MyLocation}
          color="primary"
          label={tr('Set from current position', 'تنظیم از موقعیت فعلی')}
          onClick={setCentralMeridianFromPosition}
        />
      </Box>
      {!isUtm && (
        <>
          <AngleRow
            kind="latitude"
            title={tr('Latitude of Origin', 'عرض مبدأ')}
            value={lat0}
            onChange={(value) => change({ lat0: value })}
          />
          <NumberRow
            title={tr('False Northing', 'شمال کاذب')}
            value={fn}
            shown={metresText(fn)}
            unit="m"
            onChange={(value) => change({ fn: value })}
          />
          <NumberRow
            title={tr('False Easting', 'شرق کاذب')}
            value={fe}
            shown={metresText(fe)}
            unit="m"
            onChange={(value) => change({ fe: value })}
          />
          {mode === 'lambert2SP' ? (
            <>
              <AngleRow
                kind="latitude"
                title={tr('Standard Parallel 1', 'مدار استاندارد ۱')}
                value={sp1}
                onChange={(value) => change({ sp1: value })}
              />
              <AngleRow
                kind="latitude"
                title={tr('Standard Parallel 2', 'مدار استاندارد ۲')}
                value={sp2}
                onChange={(value) => change({ sp2: value })}
              />
            </>
          ) : (
            <NumberRow
              title={tr('Projection Scale', 'مقیاس تصویر')}
              value={k}
              above={0}
              onChange={(value) => change({ k: value })}
            />
          )}
          <NumberRow
            title={tr('Projection Height', 'ارتفاع تصویر')}
            value={h}
            unit="m"
            onChange={(value) => change({ h: value })}
          />
        </>
      )}
    </SectionCard>
  )
}
