/*
 * Lays out the shared rows, cards, dialogs, sheets and status parts on one page, mostly with
 * sample values. Rows that can be edited write to local state; several rows that open a picker or
 * a sheet put its answer into a short message, with a dash or a few words when nothing was chosen.
 * Apply runs an imitation of an export through work, during which the action bar is told to be
 * busy. The language action, in contrast, switches the language of the whole app. The map, survey
 * and correction blocks have pages of their own that open from here.
 */
import BluetoothRounded from '@mui/icons-material/BluetoothRounded'
import FolderOffOutlined from '@mui/icons-material/FolderOffOutlined'
import HeightRounded from '@mui/icons-material/HeightRounded'
import LanguageRounded from '@mui/icons-material/LanguageRounded'
import SatelliteAltRounded from '@mui/icons-material/SatelliteAltRounded'
import SettingsInputAntennaRounded from '@mui/icons-material/SettingsInputAntennaRounded'
import TuneRounded from '@mui/icons-material/TuneRounded'
import VpnKeyRounded from '@mui/icons-material/VpnKeyRounded'
import WifiRounded from '@mui/icons-material/WifiRounded'
import Box from '@mui/material/Box'
import { useState } from 'react'
import {
  runWithProgress,
  showConfirmDialog,
  showDmsInputDialog,
  showMessageDialog,
  showNumberInputDialog,
  showRadioFrequencyDialog,
  showTextInputDialog,
} from '../../app/dialogs.ts'
import { setAppLanguage } from '../../app/language.ts'
import { showMessage } from '../../app/messages.ts'
import { openDialog, openScreen, openSheet } from '../../app/navigation.ts'
import { numberFromText } from '../../app/numbers.ts'
import { appLocale, tr } from '../../app/texts.ts'
import { MainActionButton, SaveApplyActionBar } from '../../app/ui/actions.tsx'
import { Badge, CollapsiblePanel, Notice, OptionTile, SectionCard, SummaryCard } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { ChoiceRow, SwitchRow, TextRow, ValueRow } from '../../app/ui/rows.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { SignalStrengthBars } from '../../app/ui/SignalBars.tsx'
import { VirtualList } from '../../app/ui/VirtualList.tsx'
import { localPlane } from '../../geodesy/localPlane.ts'
import { openPointEntrySheet } from '../../map/PointEntrySheet.tsx'
import {
  openMapPointPicker,
  pickSurveyPointListEntries,
  pickSurveyPointListEntry,
} from '../../map/pointPickers.tsx'
import { RecordingCard } from '../../receiver/settings/RecordingCard.tsx'
import { ByteCounterRing } from '../../receiver/status/ByteCounterRing.tsx'
import {
  CasterConnectionRow,
  RadioActivityRow,
  ReceiverStatusValueRow,
} from '../../receiver/status/receiverStatusRows.tsx'
import { pickStakeoutPoint } from '../../stakeout/StakeoutPointPickerSheet.tsx'
import { openMeasurePointSheet } from '../../survey/averaged_sheet/MeasurePointSheet.tsx'
import { UpdateDialogFrame } from '../update/UpdateDialogFrame.tsx'

/**
 * Built once when the module loads, so a new render hands the list the same array. At 56 px a row
 * the full list would be 2.8 million px high, while its box has 220 px. The update dialog borrows
 * the first 60 numbers as filler text.
 */
const numbers = Array.from({ length: 50_000 }, (_, index) => index + 1)

/** All building blocks on one page: how they look is judged here, in both languages. */
export default function BuildingBlocksScreen() {
  // This and the four states after it belong to the mounted page: they start again from the sample
  // values when it is opened anew.
  const [on, setOn] = useState(true)
  // In Hz. It has to be one of the items that the rate row offers, which are 1, 2, 5 and 10.
  const [rate, setRate] = useState(5)
  // Shared by the name row, by the text dialog, which starts from it, and by the failing sheet,
  // which overwrites it. The dialog's answer is not used, so a name typed there changes nothing
  // here.
  const [name, setName] = useState('Base 12')
  // In metres. The row shows three decimals, 1.8 as 1.800 m, but the dialog starts from the
  // unrounded number.
  const [height, setHeight] = useState(1.8)
  const [busy, setBusy] = useState(false)

  // Imitates a long job to show the progress display, the busy action bar and the closing message
  // together. No points are exported and no settings are written.
  async function work(): Promise<void> {
    setBusy(true)
    // The callback receives a function to report progress and an abort signal. Awaiting the whole
    // run keeps the order: the bar is released and the message shown only after the run has ended.
    await runWithProgress(tr('Exporting points', 'خروجی گرفتن از نقاط'), async (report, signal) => {
      // Counts 101 steps, 0 to 100, so that both the empty and the full state are reported. The
      // signal is read before each step, so an abort takes effect once the current wait is over.
      for (let step = 0; step <= 100 && !signal.aborted; step++) {
        // The fraction runs from 0 to 1: step 25 reports 0.25.
        report({ fraction: step / 100 })
        // The pause gives control back to the browser; without it the loop would block painting
        // and input, and neither the progress nor an abort could get through. The 101 pauses of 30
        // ms add up to at least three seconds.
        await new Promise((resolve) => setTimeout(resolve, 30))
      }
    })
    setBusy(false)
    showMessage(tr('Settings applied', 'تنظیمات اعمال شد'), { kind: 'success' })
  }

  // Most wording is given in both languages through tr, so switching the language shows each block
  // in either script and direction. The toggle goes from en to fa, and from anything else to en.
  // Some blocks appear more than once with different arguments, such as the recording card with
  // none, with a file and free space, and with stream counters, so that their looks can be
  // compared side by side. Handlers that ignore a promise mark this with void.
  return (
    <Screen
      title={tr('Building blocks', 'اجزای صفحه‌ها')}
      actions={
        <IconAction
          icon={LanguageRounded}
          label={tr('Change language', 'تغییر زبان')}
          onClick={() => void setAppLanguage(appLocale.value === 'en' ? 'fa' : 'en')}
        />
      }
      footer={
        <SaveApplyActionBar
          saveLabel={tr('Save', 'ذخیره')}
          applyLabel={tr('Apply', 'اعمال')}
          busy={busy}
          onSave={() => showMessage(tr('Saved', 'ذخیره شد'))}
          onApply={() => void work()}
        />
      }
    >
      <Notice
        text={tr('Connect a receiver to change its settings.', 'برای تغییر تنظیمات، یک گیرنده متصل کنید.')}
      />
      <SectionCard
        icon={TuneRounded}
        title={tr('Rows', 'ردیف‌ها')}
        note={tr(
          'A remark under a card explains what its rows do.',
          'توضیح زیر کارت می‌گوید ردیف‌های آن چه می‌کنند.',
        )}
      >
        <ValueRow icon={SatelliteAltRounded} title={tr('Satellites', 'ماهواره‌ها')} value="24/31" />
        <ValueRow
          icon={HeightRounded}
          title={tr('Antenna height', 'ارتفاع آنتن')}
          value={`${height.toFixed(3)} m`}
          onClick={async () => {
            // The dialog starts from the current height and is told the unit and a minimum of 0,
            // so the row itself doesn't check the range.
            const value = await showNumberInputDialog({
              title: tr('Antenna height', 'ارتفاع آنتن'),
              value: height,
              unit: 'm',
              min: 0,
              help: tr('From the ground to the antenna mount', 'از زمین تا محل اتصال آنتن'),
            })
            // Compared with undefined and not tested for truth, because 0 is an allowed height and
            // would otherwise be dropped. undefined means that there is no new value, and the old
            // one stays.
            if (value !== undefined) setHeight(value)
          }}
        />
        <ChoiceRow
          icon={SettingsInputAntennaRounded}
          title={tr('Output rate', 'نرخ خروجی')}
          value={rate}
          items={[1, 2, 5, 10]}
          label={(hz) => `${hz} Hz`}
          onChange={setRate}
        />
        <SwitchRow
          icon={BluetoothRounded}
          title={tr('Auto-connect to last used device', 'اتصال خودکار به آخرین دستگاه')}
          subtitle={tr(
            'Connects as soon as the Bluetooth adapter is on',
            'به محض روشن بودن بلوتوث متصل می‌شود',
          )}
          value={on}
          onChange={setOn}
        />
        <TextRow icon={VpnKeyRounded} title={tr('Name', 'نام')} value={name} onChange={setName} />
        <TextRow
          icon={VpnKeyRounded}
          title={tr('Password', 'رمز عبور')}
          value="secret"
          hidden
          onChange={() => {}}
        />
      </SectionCard>
      <RecordingCard />
      <RecordingCard file="S0012" elapsedS={3725} freeMb={12_345.6} />
      <RecordingCard
        elapsedS={600}
        remainingS={1200}
        stream={{ frames: 4210, bytes: 2.4e6, lostFrames: 3 }}
      />
      <SectionCard title={tr('Dialogs', 'پنجره‌ها')}>
        <ValueRow
          title={tr('Text', 'متن')}
          onClick={() => void showTextInputDialog({ title: tr('Name', 'نام'), initial: name })}
        />
        <ValueRow
          title={tr('Angle', 'زاویه')}
          onClick={() =>
            void showDmsInputDialog({ title: tr('Latitude', 'عرض جغرافیایی'), valueDeg: 35.742 })
          }
        />
        <ValueRow
          title={tr('Radio frequency', 'فرکانس رادیو')}
          onClick={() => void showRadioFrequencyDialog(434.8125, 410, 470)}
        />
        <ValueRow
          title={tr('Question', 'پرسش')}
          onClick={() =>
            void showConfirmDialog({
              title: tr('Delete 12 points?', '۱۲ نقطه حذف شود؟'),
              text: tr('They stay in the last backup.', 'این نقاط در آخرین پشتیبان باقی می‌مانند.'),
              confirm: tr('Delete', 'حذف'),
              danger: true,
            })
          }
        />
        <ValueRow
          title={tr('Message with details', 'پیام با جزئیات')}
          onClick={() =>
            void showMessageDialog({
              title: tr('The export failed', 'خروجی گرفتن ناموفق بود'),
              text: tr('The storage is full.', 'حافظه پر است.'),
              details: 'ENOSPC: no space left on device, write',
            })
          }
        />
        <ValueRow
          title={tr('Sheet that fails', 'پنجره‌ای که خطا دارد')}
          onClick={async () => {
            // The sheet's content function throws, to show how the app deals with a sheet that
            // fails. The wait matters: the next statement runs only if the promise resolves in
            // spite of the error.
            await openSheet(() => {
              throw new Error('an example')
            })
            // Makes the outcome visible: the name row further up changes to 'cancelled'. If
            // openSheet rejected or never settled, the old name would stay.
            setName('cancelled')
          }}
        />
      </SectionCard>
      <SectionCard title={tr('Map', 'نقشه')}>
        <ValueRow title={tr('Map blocks', 'اجزای نقشه')} onClick={() => void openScreen('mapBlocks')} />
        <ValueRow
          title={tr('Survey blocks', 'اجزای برداشت')}
          onClick={() => void openScreen('surveyBlocks')}
        />
        <ValueRow
          title={tr('Correction blocks', 'اجزای تصحیحات')}
          onClick={() => void openScreen('correctionBlocks')}
        />
        <ValueRow
          title={tr('Point on the map', 'نقطه روی نقشه')}
          onClick={async () => {
            const point = await openMapPointPicker(tr('Pick Point A', 'انتخاب نقطه A'))
            // Three outcomes are told apart: a point with a name shows it, a point without one
            // shows 'A place', and no point at all shows 'No point'. The inner fallback applies to
            // a missing name only, not to an empty one.
            showMessage(point ? (point.name ?? tr('A place', 'یک مکان')) : tr('No point', 'بدون نقطه'))
          }}
        />
        <ValueRow
          title={tr('Saved point', 'نقطه ذخیره‌شده')}
          onClick={async () => showMessage((await pickSurveyPointListEntry())?.name ?? '—')}
        />
        <ValueRow
          title={tr('Stakeout point picker', 'انتخاب نقطه پیاده‌سازی')}
          onClick={async () => showMessage((await pickStakeoutPoint())?.name ?? '—')}
        />
        <ValueRow
          title={tr('Saved points', 'نقاط ذخیره‌شده')}
          onClick={async () => showMessage(String((await pickSurveyPointListEntries())?.length ?? '—'))}
        />
        <ValueRow
          title={tr('Typed point', 'نقطه واردشده')}
          onClick={async () => {
            // An example plane, made from one place and one pair of grid coordinates, lets the
            // sheet turn positions into east and north without the coordinate system of a project.
            // It is made anew on each click.
            const plane = localPlane({ latDeg: 35.7, lonDeg: 51.4 }, { eastM: 1000, northM: 1000 })
            // The sheet receives its conversion, its height rule and its way of measuring as
            // functions, so this row can supply simple ones of its own.
            const point = await openPointEntrySheet({
              defaultName: 'P1',
              // The arrow keeps the call on plane; handing over the bare method would detach it
              // from its object.
              toGrid: (place) => plane.toGrid(place),
              // The elevation arrives as text and is only parsed; no offset is added to it.
              heightOf: ({ elevation }) => numberFromText(elevation),
              // Lets the entry sheet open the measuring sheet and passes on the name it supplies,
              // so the measured point can carry it.
              measure: async (name) => openMeasurePointSheet({ title: tr('Point A', 'نقطه A'), name }),
            })
            // North comes before east, and both are shown unrounded.
            showMessage(point ? `${point.name}: ${point.northM}, ${point.eastM}` : '—')
          }}
        />
        <ValueRow
          title={tr('Measured point', 'نقطه اندازه‌گیری‌شده')}
          onClick={async () => {
            // The same sheet that the typed point can open, here on its own and without a name.
            const point = await openMeasurePointSheet({ title: tr('Point A', 'نقطه A') })
            // Eight decimals of a degree of latitude are about 1.1 mm on the ground (0.00000001 ×
            // 111 km), so differences at survey accuracy stay visible.
            showMessage(point ? `${point.name}: ${point.latDeg.toFixed(8)}, ${point.lonDeg.toFixed(8)}` : '—')
          }}
        />
        <ValueRow
          title={tr('Observed position', 'موقعیت مشاهده‌شده')}
          onClick={async () => {
            // Asks a full screen, not a sheet, for its result. The name topoPoint fixes the types
            // of both the argument and the answer through ScreenTypes.
            const mean = await openScreen('topoPoint', { pickMode: true })
            showMessage(mean ? `${mean.latDeg.toFixed(8)}, ${mean.lonDeg.toFixed(8)}` : '—')
          }}
        />
      </SectionCard>
      <SectionCard title={tr('Receiver', 'گیرنده')}>
        <CasterConnectionRow />
        <RadioActivityRow />
        <ReceiverStatusValueRow
          icon={SatelliteAltRounded}
          title={tr('SIM card', 'سیم‌کارت')}
          value={tr('Not inserted', 'وارد نشده')}
          alert
        />
        <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'space-around', p: 1.5 }}>
          <ByteCounterRing bytes={7680} />
          {[-60, -70, -80, -90].map((levelDbm) => (
            <SignalStrengthBars key={levelDbm} levelDbm={levelDbm} />
          ))}
        </Box>
      </SectionCard>
      <OptionTile
        icon={WifiRounded}
        title={tr('Phone internet', 'اینترنت گوشی')}
        description={tr('Corrections come through this device', 'تصحیحات از طریق همین دستگاه می‌رسد')}
        selected
        onClick={() => {}}
      />
      <SummaryCard
        title="Site office"
        rows={[
          [tr('Datalink', 'لینک داده'), tr('Radio', 'رادیو')],
          [tr('Channel', 'کانال'), ''],
        ]}
        onClick={() => {}}
      />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1 }}>
        <Badge text={tr('Fixed', 'ثابت')} tone="success" />
        <Badge text={tr('Float', 'شناور')} tone="warning" />
        <Badge text={tr('No fix', 'بدون موقعیت')} tone="error" />
        <Badge text={tr('Rover', 'روور')} tone="primary" />
        <Badge text="RTCM 3.2" />
      </Box>
      <Notice
        kind="warning"
        title={tr('Correction age 12 s', 'سن تصحیح ۱۲ ثانیه')}
        text={tr('The limit is 5 s.', 'حد مجاز ۵ ثانیه است.')}
      />
      <Notice
        kind="error"
        title={tr('Cannot calculate', 'محاسبه ممکن نیست')}
        text={tr('The points lie on one line.', 'نقاط روی یک خط قرار دارند.')}
      />
      <ValueRow
        title={tr('Update dialog', 'پنجره به‌روزرسانی')}
        onClick={() =>
          void openDialog((close) => (
            <UpdateDialogFrame
              state="idle"
              isMandatory={false}
              header={<Notice title={tr('New version', 'نسخه جدید')} />}
              progress={<MainActionButton label={tr('Close', 'بستن')} onClick={() => close()} />}
            >
              <Box sx={{ p: 2 }}>{numbers.slice(0, 60).join(' ')}</Box>
            </UpdateDialogFrame>
          ))
        }
      />
      <CollapsiblePanel icon={TuneRounded} title={tr('More', 'بیشتر')}>
        <Notice kind="success" text={tr('All gates hold.', 'همه شرط‌ها برقرار است.')} />
      </CollapsiblePanel>
      <Box sx={{ height: 220, display: 'flex' }}>
        <VirtualList
          label={tr('Points', 'نقاط')}
          items={numbers}
          rowHeight={56}
          renderRow={(number) => <ValueRow title={tr(`Point ${number}`, `نقطه ${number}`)} value="FIXED" />}
        />
      </Box>
      <EmptyState
        icon={FolderOffOutlined}
        title={tr('No points yet', 'هنوز نقطه‌ای نیست')}
        text={tr('Measure one on the survey map.', 'یک نقطه روی نقشه برداشت اندازه بگیرید.')}
      />
    </Screen>
  )
}
