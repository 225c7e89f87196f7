/*
 * Collects measurements of one point, averages them on request and hands the mean on to be saved.
 * Measurements are entered or measured in a sheet, or picked from the saved points, and both ways
 * bring them into the grid through the one converter held in a ref. Any change of the list drops
 * the mean, so a mean on the screen belongs to the rows above it. Calculate sets it again, which
 * shows the deviations and the result and enables Save.
 */
import Add from '@mui/icons-material/Add'
import CalculateOutlined from '@mui/icons-material/CalculateOutlined'
import DeleteOutlineOutlined from '@mui/icons-material/DeleteOutlineOutlined'
import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined'
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { useRef, useState } from 'react'
import { showMessage } from '../app/messages.ts'
import { openScreen, type ScreenProps } from '../app/navigation.ts'
import { fixedText } from '../app/numbers.ts'
import { tr } from '../app/texts.ts'
import { ActionBar, MainActionButton } from '../app/ui/actions.tsx'
import { SectionCard } from '../app/ui/cards.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { IconAction, Screen } from '../app/ui/Screen.tsx'
import type { LatLon } from '../geodesy/coordinates.ts'
import { type GridConverter, gridConverterToGrid } from '../geodesy/gridConverter.ts'
import { openPointEntrySheet } from '../map/PointEntrySheet.tsx'
import { hasSavedPoints } from '../map/PointSourceButtons.tsx'
import { pickSurveyPointListEntries } from '../map/pointPickers.tsx'
import { type EnteredPoint, sourcePointOf } from '../map/sourcePoint.ts'
import { surveyPointList } from '../project/pointStore.ts'
import { livePosition } from '../receiver/link/epochs.ts'
import { openMeasurePointSheet } from '../survey/averaged_sheet/MeasurePointSheet.tsx'
import { measuredGeoidSeparation, measuredHeightIn, siteHeightReference } from '../survey/heights.ts'
import { deviationText, meanOfMeasurements, measurementFrom, separationOfMean } from './average.ts'
import { freeResultName } from './resultNames.ts'
import { ToolIllustrationCard, ToolResultCard, ToolSectionHeader } from './ToolPieces.tsx'
import { gridForTool, type KnownPoint, toolHeightOf } from './toolPoint.ts'
import { metres } from './tools.ts'

const title = tr('Average Calculation', 'محاسبه میانگین')
/**
 * Stands both in place of the empty list and as the hint of the result card.
 */
const addTwo = tr(
  'Add two or more measurements of the same point, then Calculate.',
  'دو یا چند اندازه‌گیری از یک نقطه اضافه کنید و سپس محاسبه را بزنید.',
)

/** The mean of several measurements of one point; each shows how far it lies from it. */
export default function AverageCalculationScreen(_: ScreenProps) {
  const t = useText()
  const [measurements, setMeasurements] = useState<readonly EnteredPoint[]>([])
  // Undefined until Calculate has run on the present list; Save, the deviations and the result
  // rows all depend on it.
  const [average, setAverage] = useState<KnownPoint>()
  // A ref and not state: nothing drawn depends on it, and a conversion that follows another in the
  // same call must already see the converter that the first one left.
  const grid = useRef<GridConverter>(undefined)

  // The list must be changed through here alone. With setMeasurements called directly, an old mean
  // would stay, and the rows would show deviations from a mean that does not include them.
  function change(next: readonly EnteredPoint[]): void {
    setMeasurements(next)
    setAverage(undefined)
  }

  // Hands the converter used so far to gridForTool and keeps the one that comes back, so the next
  // place starts from it. The same ref gives save its zone.
  function gridAt(place: LatLon): GridConverter {
    grid.current = gridForTool(grid.current, place)
    return grid.current
  }

  // Without an index a measurement is added, with one that row is edited. The tests compare with
  // undefined because 0 is a valid index, that of the first row.
  async function enter(index?: number): Promise<void> {
    // The suggested name counts the rows: with three measurements it is P4.
    const entered = await openPointEntrySheet({
      initial: index === undefined ? undefined : measurements[index],
      defaultName: `P${measurements.length + 1}`,
      toGrid: (place) => gridConverterToGrid(gridAt(place), place),
      heightOf: toolHeightOf,
      // The height is put into the site's height reference before it enters the list, so that the
      // mean does not mix references. The geoid separation travels beside it for save. A sheet
      // closed without a measurement passes its empty result through.
      measure: async (name) => {
        const measured = await openMeasurePointSheet({ title: tr('Data Content', 'محتوای داده'), name })
        return (
          measured && {
            ...measured,
            heightM: measuredHeightIn(siteHeightReference(), measured),
            geoidSeparationM: measuredGeoidSeparation(measured),
          }
        )
      },
    })
    // Nothing was entered: the list and a mean already calculated both stay.
    if (!entered) return
    // Both ways build a new array, which React needs to notice the change; an edited measurement
    // keeps its position.
    change(index === undefined ? [...measurements, entered] : measurements.with(index, entered))
  }

  async function chooseSaved(): Promise<void> {
    // With no saved points the picker is not opened, and the outcome is the same as when nothing
    // is picked.
    const chosen = (await hasSavedPoints()) ? await pickSurveyPointListEntries() : undefined
    if (!chosen) return
    // The points are converted one after the other in the order chosen, each through the converter
    // that the point before it left in the ref.
    const added = chosen.map((point) => measurementFrom(sourcePointOf(point, toolHeightOf), gridAt(point)))
    change([...measurements, ...added])
  }

  function calculate(): void {
    // One measurement has no deviation to show, so two are the least. With fewer, no mean is on
    // the screen either, since change has cleared it.
    if (measurements.length >= 2) setAverage(meanOfMeasurements(measurements))
    else {
      showMessage(tr('Add at least two points to average', 'برای میانگین‌گیری حداقل دو نقطه اضافه کنید'), {
        kind: 'error',
      })
    }
  }

  // Called only while a mean exists, so the measurements passed along are the ones it was made of.
  function save(point: KnownPoint): void {
    // The geoid separation goes along for orthometric heights alone; otherwise undefined
    // overwrites whatever the point carries. Inputs are labelled P1, P2 and so on by their row,
    // whatever their names. One measurement without a place is enough to make hasPlace false for
    // the result. The zone is undefined if no place has been converted on this screen.
    void openScreen('saveCalculatedPoint', {
      point: {
        ...point,
        geoidSeparationM:
          siteHeightReference() === 'orthometric' ? separationOfMean(measurements) : undefined,
      },
      tool: title,
      inputs: measurements.map((measured, index) => ({ ...measured, label: `P${index + 1}` })),
      defaultName: freeResultName('AVG_P', new Set(surveyPointList.value.map(({ name }) => name))),
      hasPlace: measurements.every(({ hasPlace }) => hasPlace),
      toolZone: grid.current?.zone,
      receiver: livePosition.value,
    })
  }

  // Rows use their index as key because names may repeat. Deleting goes through change as well:
  // taking row 1 out of three leaves rows 0 and 2 and clears the mean. The elevation is left out,
  // of a row as of the result, where it is undefined, so that a missing height does not read as
  // zero.
  return (
    <Screen
      title={title}
      footer={
        <ActionBar>
          <Button
            fullWidth
            variant="outlined"
            startIcon={<SaveOutlined />}
            disabled={!average}
            onClick={() => average && save(average)}
            sx={{ minHeight: 54 }}
          >
            {t(tr('Save', 'ذخیره'))}
          </Button>
          <MainActionButton label={tr('Calculate', 'محاسبه')} icon={CalculateOutlined} onClick={calculate} />
        </ActionBar>
      }
    >
      <ToolIllustrationCard
        image="average"
        description={tr(
          'Average repeated measurements of the same point. Add two or more measurements (measure live, pick from the database or map, or type them in); each entry shows its deviation from the mean so outliers stand out.',
          'میانگین‌گیری از اندازه‌گیری‌های تکراری یک نقطه. دو یا چند اندازه‌گیری اضافه کنید (اندازه‌گیری زنده، انتخاب از پایگاه داده یا نقشه، یا ورود دستی)؛ هر ردیف انحرافش از میانگین را نشان می‌دهد تا نقاط پرت مشخص شوند.',
        )}
      />
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <Box sx={{ flex: 1 }}>
          <ToolSectionHeader text={tr('Data Content', 'محتوای داده')} />
        </Box>
        <Button startIcon={<LibraryBooksOutlined />} onClick={() => void chooseSaved()}>
          {t(tr('Database', 'پایگاه داده'))}
        </Button>
        <Button startIcon={<Add />} onClick={() => void enter()}>
          {t(tr('Add', 'افزودن'))}
        </Button>
      </Box>
      {measurements.length === 0 ? (
        <Typography color="textSecondary" sx={{ px: 0.5 }}>
          {t(addTwo)}
        </Typography>
      ) : (
        <SectionCard>
          {measurements.map((measured, index) => (
            <Box key={index} sx={{ display: 'flex', alignItems: 'center' }}>
              <ButtonBase
                onClick={() => void enter(index)}
                sx={{
                  flex: 1,
                  minWidth: 0,
                  minHeight: 56,
                  px: 1.75,
                  py: 1,
                  display: 'block',
                  textAlign: 'start',
                }}
              >
                <Box component="span" sx={{ display: 'flex', flexWrap: 'wrap', columnGap: 1.5 }}>
                  <Typography component="span" sx={{ fontWeight: 600 }}>
                    <bdi>{measured.name}</bdi>
                  </Typography>
                  {average && (
                    <Typography component="span" color="primary" dir="ltr">
                      {deviationText(average, measured)}
                    </Typography>
                  )}
                </Box>
                <Typography
                  component="span"
                  variant="body2"
                  color="textSecondary"
                  dir="ltr"
                  sx={{ display: 'block' }}
                >
                  {`N:${fixedText(measured.northM, 3)}  E:${fixedText(measured.eastM, 3)}`}
                  {measured.elevationM !== undefined && `  Elev:${fixedText(measured.elevationM, 3)}`}
                </Typography>
              </ButtonBase>
              <IconAction
                icon={DeleteOutlineOutlined}
                label={tr(`Delete ${measured.name}`, `حذف ${measured.name}`)}
                color="error"
                onClick={() => change(measurements.toSpliced(index, 1))}
              />
            </Box>
          ))}
        </SectionCard>
      )}
      <ToolResultCard
        title={tr('Average Result', 'نتیجه میانگین')}
        hint={addTwo}
        rows={
          average && [
            metres(tr('Northing (N)', 'شمالی (N)'), average.northM),
            metres(tr('Easting (E)', 'شرقی (E)'), average.eastM),
            ...(average.elevationM === undefined
              ? []
              : [metres(tr('Elevation', 'ارتفاع'), average.elevationM)]),
          ]
        }
      />
    </Screen>
  )
}
