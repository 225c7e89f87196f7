/*
 * Shows the project's working set of control points with the state of the calibration made from
 * it. Points, parameters and the applied state live in the shared library, and this screen reads
 * them from there, so edits and calculations are handed to the library or to dialogs and nothing
 * is copied into local state. From parameters and points one function derives the residuals, the
 * warnings and the fits with one point left out. The status card, the notices and the tiles all
 * draw on that single result.
 */
import Add from '@mui/icons-material/Add'
import AddLocationAlt from '@mui/icons-material/AddLocationAltOutlined'
import CalculateOutlined from '@mui/icons-material/CalculateOutlined'
import MoreVert from '@mui/icons-material/MoreVert'
import Button from '@mui/material/Button'
import { useMemo } from 'react'
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { openScreen } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Notice, SettingsHintText, SettingsSectionHeader } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import type { SiteCalibrationParams, SiteCalibrationPoint } from '../../geodesy/siteCalibration.ts'
import {
  calibrationUtmZone,
  computeCalibrationResiduals,
  fitsWithoutEach,
} from '../../geodesy/siteCalibrationFit.ts'
import { siteCalibrationLibrary as library } from '../../geodesy/siteCalibrationLibrary.ts'
import { showExportSummary } from '../../project/export/ExportSummaryDialog.tsx'
import { CalibrationParameterChips } from './CalibrationParameterChips.tsx'
import { CalibrationStatusCard } from './CalibrationStatusCard.tsx'
import { ControlPointTile } from './ControlPointTile.tsx'
import { calibrationWarnings, GOOD_RESIDUAL_M, isUpToDate, worstResidual } from './calibrationChecks.ts'
import {
  applyLocalization,
  calculateLocalization,
  confirmRemoveAllPoints,
  confirmRemovePoint,
  exportControlPoints,
  importControlPoints,
  LOCALIZATION,
  saveLocalization,
  unloadLocalization,
} from './workingSetDialogs.ts'

/** Where the project's site calibration is made from control points and put in force. */
export default function LocalizationWorkingSetScreen() {
  const t = useText()
  const points = useNotified(library, () => library.workingSetPoints)
  const params = useNotified(library, () => library.params)
  const isApplied = useNotified(library, () => library.isApplied)
  const loaded = useNotified(library, () => library.loadedSavedLocalization)
  // Fitting again without each point is costly work, so it is redone when the parameters or the
  // points change, not on every render, such as when only the applied state changes.
  const { fit, isCurrent, warnings, without } = useMemo(() => judge(params, points), [params, points])
  // A residual with nothing to judge gives undefined, and undefined > GOOD_RESIDUAL_M is false, so
  // such a point raises no doubt despite the "!". Without a fit the whole value is undefined,
  // which hides the hint.
  const isDoubtful = fit?.residuals.some((residual) => worstResidual(residual)! > GOOD_RESIDUAL_M)
  // The hint tells the reader to look at the errors without a point, so it needs at least one tile
  // that shows such an error, horizontal or vertical.
  const showsWrongOne = [...without.values()].some(({ hrms, vrms }) => (hrms ?? vrms) !== undefined)

  // Without a point it opens an empty form for a new one. The result is stored here, not by the
  // form, and leaving the form without saving yields nothing and changes nothing.
  async function editPoint(point?: SiteCalibrationPoint): Promise<void> {
    const entered = await openScreen('localizationPoint', { point })
    if (entered) await library.upsertWorkingPoint(entered)
  }

  // No path means that no file came out of the export, so there is no summary to show.
  async function exportPoints(): Promise<void> {
    const path = await exportControlPoints()
    if (path) {
      await showExportSummary(
        { title: LOCALIZATION, rows: [], files: [path], notes: [] },
        { subject: LOCALIZATION, text: '' },
      )
    }
  }

  async function showMenu(): Promise<void> {
    // The options carry the functions themselves as values, so choosing one picks what to run and
    // nothing starts before the sheet has closed.
    const run = await showOptionPickerSheet({
      title: LOCALIZATION,
      options: [
        { value: importControlPoints, label: tr('Import points (CSV)', 'ورود نقاط (CSV)') },
        { value: exportPoints, label: tr('Export points (CSV)', 'خروجی نقاط (CSV)') },
        { value: confirmRemoveAllPoints, label: tr('Remove all points', 'حذف همه نقاط') },
      ],
    })
    // Closing the sheet without a choice gives undefined, and then nothing runs.
    await run?.()
  }

  // Residuals and left-out fits are looked up by point id, so they need not follow the order of
  // the list. The number on a tile is its place in that list: with the second of three points
  // deleted, the third becomes number 2.
  return (
    <Screen
      title={LOCALIZATION}
      actions={<IconAction icon={MoreVert} label={tr('More', 'بیشتر')} onClick={() => void showMenu()} />}
      footer={
        <ActionBar>
          <Button
            fullWidth
            variant="outlined"
            startIcon={<Add />}
            onClick={() => void editPoint()}
            sx={{ minHeight: 54 }}
          >
            {t(tr('Add Point', 'افزودن نقطه'))}
          </Button>
          <MainActionButton
            icon={CalculateOutlined}
            label={tr('Calculate', 'محاسبه')}
            onClick={() => void calculateLocalization()}
          />
        </ActionBar>
      }
    >
      <CalibrationStatusCard
        fit={fit}
        isApplied={isApplied}
        isCurrent={isCurrent}
        name={loaded?.name}
        onApply={(isOn) => void applyLocalization(isOn)}
        onSave={() => void saveLocalization()}
        onUnload={() => void unloadLocalization()}
      />
      {warnings.map((warning, index) => (
        <Notice key={index} kind="warning" text={warning} />
      ))}
      {params && <CalibrationParameterChips params={params} />}
      <SettingsSectionHeader title={joinTexts(tr('Control points', 'نقاط کنترل'), ` (${points.length})`)} />
      {isDoubtful && showsWrongOne && (
        <SettingsHintText
          text={tr(
            'A wrong point pulls the fit towards itself, so the largest residual often belongs to a good one. Without the wrong point, the error becomes small.',
            'نقطه نادرست برازش را به سوی خود می‌کشد و بیشترین باقیمانده اغلب از آنِ نقطه‌ای درست است. بدون نقطه نادرست، خطا کوچک می‌شود.',
          )}
        />
      )}
      {points.map((point, index) => (
        <ControlPointTile
          key={point.id}
          number={index + 1}
          point={point}
          residual={fit?.residuals.find(({ id }) => id === point.id)}
          without={without.get(point.id)}
          onEdit={() => void editPoint(point)}
          onDelete={() => void confirmRemovePoint(point)}
        />
      ))}
      {points.length === 0 && (
        <EmptyState
          icon={AddLocationAlt}
          title={tr('No localization points yet.', 'هنوز نقطه‌ای برای محلی‌سازی وجود ندارد.')}
          text={tr(
            'Add pairs of known local coordinates and their GNSS-measured positions, then Calculate.',
            'زوج‌هایی از مختصات محلی معلوم و موقعیت اندازه‌گیری‌شده GNSS آنها را اضافه کنید و سپس محاسبه را بزنید.',
          )}
        />
      )}
    </Screen>
  )
}

/** Leaving each point out takes long in a set that no site has. */
const MOST_POINTS = 200

/**
 * Without parameters there is no fit: the result then counts as current, has no warnings and
 * leaves no points out, so the screen shows bare points. With 200 points each one is still left
 * out in turn; with 201 an empty list is passed instead, while residuals and warnings are worked
 * out as before.
 */
function judge(params: SiteCalibrationParams | undefined, points: readonly SiteCalibrationPoint[]) {
  // The residuals hold the present points against parameters that may stem from an earlier state
  // of them. That difference is what the check for being current works on.
  const fit = params && computeCalibrationResiduals(params, points)
  return {
    fit,
    isCurrent: !fit || isUpToDate(fit, points),
    warnings: fit ? calibrationWarnings(fit, points) : [],
    without: fitsWithoutEach(fit && points.length <= MOST_POINTS ? points : [], calibrationUtmZone(points)),
  }
}
