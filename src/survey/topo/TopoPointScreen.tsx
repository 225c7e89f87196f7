/*
 * Shows a running measurement and hands its result on. The outer component owns the measurement:
 * it begins one in an effect, closes it on cleanup and draws the page once there is one. Epochs
 * reach the measurement from the receiver, and the page redraws from its state and from its
 * keeper's state. Saving either stores the point under the typed name or, in pick mode, answers
 * the observed position to the screen that opened this one. The position shown is the mean of the
 * counted epochs, while the accuracy tiles show the receiver view held in the state.
 */
import AddAPhoto from '@mui/icons-material/AddAPhoto'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { type ReactNode, useEffect, useState } from 'react'
import { clockPart, datePart } from '../../app/dates.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen, type ScreenProps } from '../../app/navigation.ts'
import { fixedText } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { Badge, type BadgeTone, SectionCard } from '../../app/ui/cards.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { distanceMeters } from '../../geodesy/distance.ts'
import { formatElevation, formatGridCoordinates } from '../../geodesy/positionTexts.ts'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { fixQualityLook } from '../../receiver/link/fixQuality.ts'
import { editAntennaHeight } from '../antennaHeights.ts'
import { meanOfEpochs } from '../epochMean.ts'
import { currentPointCode, currentPointName } from '../nextPoint.ts'
import { CollectionActions } from '../occupation/CollectionActions.tsx'
import { CollectionHeader } from '../occupation/CollectionHeader.tsx'
import { PointNameFields } from '../occupation/PointNameFields.tsx'
import { ValueLines, ValueTile } from '../occupation/ValueTiles.tsx'
import { ellipsoidalHeight } from '../pointRecord.ts'
import { giveFeedback } from '../surveySounds.ts'
import { toleranceLimit } from '../toleranceGates.ts'
import type { ToleranceName } from '../toleranceTable.ts'
import { acceptTypedName } from '../typedLetters.ts'
import { type ObservedPosition, type ReceiverView, TopoPointMeasurement } from './topoPoint.ts'

type Props = ScreenProps<
  {
    /** The page only observes a position and answers it. */
    pickMode?: boolean
    /** Epochs outside the tolerances do not count. */
    withinLimits?: boolean
  },
  ObservedPosition
>

/** Averages a number of epochs to a topographic point. */
export default function TopoPointScreen(props: Props) {
  const { withinLimits } = props.args
  const [measurement, setMeasurement] = useState<TopoPointMeasurement>()
  // The measurement starts listening to the receiver as soon as it is constructed, so it is made
  // in an effect, whose cleanup can end that, and not while rendering. A change of withinLimits
  // closes the old measurement and begins again with no epochs.
  useEffect(() => {
    const begun = new TopoPointMeasurement({ withinLimits })
    setMeasurement(begun)
    return () => begun.close()
  }, [withinLimits])
  // Nothing is drawn on the first render, because effects run after it. The page below can
  // therefore rely on having a measurement.
  return measurement && <TopoPointPage measurement={measurement} {...props} />
}

function TopoPointPage({
  measurement,
  args: { pickMode },
  close,
}: Props & { measurement: TopoPointMeasurement }) {
  const t = useText()
  const { epochs, isDone, receiver, obstacle } = useValue(measurement.state)
  const { isSaving, entry } = useValue(measurement.keeper.state)
  // The suggested name and code are read once, on the first render. Later changes of the
  // suggestion do not overwrite what the surveyor has typed.
  const [naming, setNaming] = useState(() => ({ name: currentPointName.value, code: currentPointCode.value }))
  useBackGuard(() => {
    // The point may yet fail to be stored: its page keeps it.
    if (isSaving) return false
    // Once the keeper has an entry, leaving is not announced as a cancellation. The same entry
    // locks the name fields below.
    if (!entry) showMessage(tr('Occupation cancelled.', 'برداشت لغو شد.'))
    return true
  })
  const look = fixQualityLook(receiver.fixQuality)

  // Ends in one of two ways. Normally the measurement stores the point and the page closes only if
  // that succeeded; after a failure it stays open with its epochs and photos, so saving can be
  // repeated. In pick mode nothing is stored and the position is the screen's answer.
  async function save(): Promise<void> {
    if (!pickMode) {
      if (await measurement.save(naming.name, naming.code)) close()
      return
    }
    const observed = measurement.observed()
    // observed() has already shown a message when there are no epochs, so returning quietly is
    // enough.
    if (!observed) return
    giveFeedback('success')
    close(observed)
  }

  // An obstacle takes precedence over "Collected": changing the pole's height after the last epoch
  // can still set one on a finished measurement. Pick mode leaves out the name fields and the
  // photo button, since no point is stored that they could belong to.
  return (
    <Screen
      title={tr('Topo Point', 'نقطه توپو')}
      footer={
        <CollectionActions
          keeper={measurement.keeper}
          isDone={isDone}
          onStop={() => measurement.stop()}
          onSave={() => void save()}
        >
          {!pickMode && (
            <AddPhotoButton measurement={measurement} name={naming.name.trim()} disabled={isSaving} />
          )}
        </CollectionActions>
      }
    >
      <CollectionHeader
        count={epochs.length}
        target={measurement.target}
        showsTarget
        isDone={isDone}
        ringPx={74}
      >
        <Typography role="status" sx={{ fontWeight: 700, fontSize: 17 }}>
          {t(obstacle ?? (isDone ? collected : collecting))}
        </Typography>
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75 }}>
          <Badge text={look.status} color={look.color} />
          <Badge text={satellitesText(receiver)} />
        </Box>
      </CollectionHeader>
      {!pickMode && (
        <PointNameFields
          value={naming}
          onChange={setNaming}
          accept={(text, before) => acceptTypedName(text, before, /[\w -]/)}
          offersCodes
          disabled={entry !== undefined}
        />
      )}
      <PositionCards measurement={measurement} receiver={receiver} />
    </Screen>
  )
}

const collecting = tr('Collecting', 'در حال جمع‌آوری')
const collected = tr('Collected', 'جمع‌آوری شد')

/**
 * A count that the receiver has not told shows as a dash: 12 used with none known as tracked gives
 * "12/-".
 */
function satellitesText({ satellitesUsed, satellitesTracked }: ReceiverView): Text {
  const counts = `${satellitesUsed ?? '-'}/${satellitesTracked ?? '-'}`
  return tr(`${counts} Sats`, `${counts} ماهواره`)
}

/**
 * The photos live in the measurement and not in this button, because they have to wait there until
 * the point is stored and they can be filed under its name.
 */
function AddPhotoButton({
  measurement,
  name,
  disabled,
}: {
  measurement: TopoPointMeasurement
  name: string
  disabled: boolean
}) {
  const t = useText()
  const photos = useValue(measurement.photos)
  const count = photos.length > 0 ? ` (${photos.length})` : ''

  async function add(): Promise<void> {
    // An empty answer from the photo screen adds nothing. The list is read after the wait, so it
    // is the present one that gets extended, and it is replaced rather than changed in place.
    const photo = await openScreen('pointPhoto', { name })
    if (photo) measurement.photos.value = [...measurement.photos.value, photo]
  }

  return (
    <Button variant="outlined" startIcon={<AddAPhoto />} disabled={disabled} onClick={() => void add()}>
      {t(joinTexts(tr('Add Photo', 'افزودن عکس'), count))}
    </Button>
  )
}

/**
 * Draws from two sources: coordinates, height and distance come from the mean of all counted
 * epochs; accuracies, correction age and time come from the receiver view, which stays at the last
 * counted epoch when collecting ends.
 */
function PositionCards({
  measurement: { state, reference },
  receiver,
}: {
  measurement: TopoPointMeasurement
  receiver: ReceiverView
}) {
  const { epochs } = useValue(state)
  const antennaHeightM = useValue(currentAntennaHeight)
  // Without epochs there is no mean, and the height, the distance, latitude and longitude are
  // undefined along with it.
  const mean = epochs.length > 0 ? meanOfEpochs(epochs) : undefined
  const { east, north } = formatGridCoordinates(mean)
  const heightM = mean && ellipsoidalHeight(mean, receiver.quality)
  // Distance from the last point in the list to the running mean. With no earlier point it stays
  // undefined and the tile shows dashes.
  const distanceM = mean && reference && distanceMeters(reference, mean)
  // Compared with undefined, not tested for truth, because 0 is a valid time.
  const time = receiver.timeMs === undefined ? undefined : new Date(receiver.timeMs)
  // Padded to three digits, so that 7 ms reads ".007" and not ".7".
  const milliseconds = time && String(time.getMilliseconds()).padStart(3, '0')
  // Latitude and longitude get nine decimals: the last one is about 0.1 mm on the ground, finer
  // than the millimetres of the other values.
  return (
    <>
      <SectionCard>
        <GridValue mark="N" label={tr('Northing', 'شمال')} value={north} />
        <GridValue mark="E" label={tr('Easting', 'شرق')} value={east} />
        <GridValue mark="H" label={tr('Ellipsoid', 'ارتفاع بیضوی')} value={formatElevation(mean, heightM)} />
      </SectionCard>
      <Tiles>
        <ValueTile
          label="HRMS"
          value={fixed(receiver.hrmsM, 3)}
          tone={limitTone('tol_hrms', receiver.hrmsM)}
        />
        <ValueTile
          label="VRMS"
          value={fixed(receiver.vrmsM, 3)}
          tone={limitTone('tol_vrms', receiver.vrmsM)}
        />
        <ValueTile
          label={tr('AGE', 'سن تصحیح')}
          value={fixed(receiver.correctionAgeS, 0)}
          tone={limitTone('tol_age', receiver.correctionAgeS)}
        />
        <ValueTile label={tr('Δ DIST', 'Δ فاصله')} value={fixed(distanceM, 3)} />
      </Tiles>
      <SectionCard>
        <ValueRow
          title={tr('Antenna Parameters', 'پارامترهای آنتن')}
          subtitle={joinTexts(`${antennaHeightM.toFixed(3)}m, `, tr('Pole Height', 'ارتفاع ژالن'))}
          onClick={() => void editAntennaHeight()}
        />
        <ValueLines
          rows={[
            [tr('Latitude', 'عرض جغرافیایی'), fixed(mean?.latDeg, 9)],
            [tr('Longitude', 'طول جغرافیایی'), fixed(mean?.lonDeg, 9)],
            [tr('Local Time', 'زمان محلی'), time ? `${clockPart(time, ':')}.${milliseconds}` : '----'],
            [tr('Local Date', 'تاریخ محلی'), time ? datePart(time, '-') : '----'],
          ]}
        />
      </SectionCard>
    </>
  )
}

/**
 * The lower bound of 0 lets a column become narrower than its content, which keeps the four tiles
 * equally wide on a small screen.
 */
function Tiles({ children }: { children: ReactNode }) {
  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(4, minmax(0, 1fr))', gap: 1 }}>{children}</Box>
  )
}

/**
 * An empty text from fixedText becomes dashes, so a tile or line is not left blank.
 */
function fixed(value: number | undefined, decimals: number): string {
  return fixedText(value, decimals) || '----'
}

/** Whether a value keeps the topo mode's limit, where there is one. */
function limitTone(tolerance: ToleranceName, value: number | undefined): BadgeTone {
  // The limit itself still passes, as in the tolerance gates: with a limit of 0.05, 0.050 is
  // 'success' and 0.051 is 'error'. The tone is for the eye; whether such an epoch counts is
  // decided in the measurement, by withinLimits.
  const limit = toleranceLimit(tolerance, 'topo')
  // A limit of 0 means switched off, so there is nothing to judge, and neither is there without a
  // value.
  if (limit === 0 || value === undefined) return 'neutral'
  return value <= limit ? 'success' : 'error'
}

/**
 * The letter in the square repeats the label and is hidden from screen readers. The value is
 * isolated and set left to right, so that its sign and digits keep their order within Persian
 * text.
 */
function GridValue({ mark, label, value }: { mark: string; label: Text; value: string }) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25, px: 1.5, minHeight: 48 }}>
      <Box
        aria-hidden
        sx={{
          width: 32,
          height: 32,
          display: 'grid',
          placeItems: 'center',
          borderRadius: '10px',
          fontWeight: 700,
          bgcolor: colors.primaryContainer,
          color: colors.onPrimaryContainer,
        }}
      >
        {mark}
      </Box>
      <Box component="span" sx={{ flex: 1, color: colors.muted }}>
        {t(label)}
      </Box>
      <Box component="bdi" dir="ltr" sx={{ fontSize: 22, fontWeight: 700 }}>
        {value}
      </Box>
    </Box>
  )
}
