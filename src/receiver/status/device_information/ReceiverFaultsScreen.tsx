/*
 * Lists the faults and notices that the receiver has reported, with their counts above. The log
 * comes from the same live value and helper as the card that leads here, so the two agree. The
 * list grows while the page is open. Each row looks up its own fault code to choose the icon, the
 * colour and the name of the error. An empty log gives a notice in place of the list.
 */
import DangerousRounded from '@mui/icons-material/DangerousRounded'
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded'
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { clockPart } from '../../../app/dates.ts'
import { joinTexts, tr } from '../../../app/texts.ts'
import { Notice, SectionCard } from '../../../app/ui/cards.tsx'
import { useText } from '../../../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../../../app/ui/rows.tsx'
import { Screen } from '../../../app/ui/Screen.tsx'
import { useLiveValue } from '../../link/useLiveValue.tsx'
import { firmwareError } from '../../protocols/raymand/faults.ts'
import type { RaymandFault } from '../../protocols/raymand/records.ts'
import { receiverText } from '../../protocols/texts/receiverTexts.ts'
import { faultCountsText, faultLogOf } from './faults.ts'
import { nothingReported } from './ReceiverFaultsCard.tsx'

/** What the receiver reported since it was connected. */
export default function ReceiverFaultsScreen() {
  const t = useText()
  const log = faultLogOf(useLiveValue('device_faults'))
  // The rows are keyed from the end, because new faults come in at the front. Three faults have
  // the keys 3, 2 and 1; a fourth takes key 4 and the others keep theirs, so React adds one row
  // and leaves the rest. Keys by plain index would shift at each new fault.
  return (
    <Screen title={tr('Receiver faults', 'خطاهای گیرنده')}>
      {log.length === 0 ? (
        <Notice
          title={nothingReported}
          text={tr(
            'The receiver has not reported any fault or notice since this connection began. The log is cleared on reconnect.',
            'گیرنده از آغاز این اتصال هیچ خطا یا پیامی گزارش نکرده است. این فهرست با اتصال دوباره پاک می‌شود.',
          )}
        />
      ) : (
        <>
          <Typography color="textSecondary">
            {t(joinTexts(faultCountsText(log), tr(' — newest first', ' — جدیدترین در بالا')))}
          </Typography>
          <SectionCard>
            {log.map((fault, index) => (
              <FaultRow key={log.length - index} fault={fault} />
            ))}
          </SectionCard>
          <Notice
            title={tr('Unverified', 'تأییدنشده')}
            text={tr(
              'These messages are decoded from the vendor’s protocol definitions. Neither field has been seen on the wire, so the wording and the assumption that each is a one-off event rather than a standing condition are untested.',
              'این پیام‌ها از روی تعریف‌های پروتکل سازنده ترجمه شده‌اند. هیچ‌یک از این دو فیلد در عمل دیده نشده است؛ بنابراین متن پیام‌ها و این فرض که هر کدام رویدادی یک‌باره است و نه وضعیتی ماندگار، آزموده نشده است.',
            )}
          />
        </>
      )}
    </Screen>
  )
}

function FaultRow({ fault }: { fault: RaymandFault }) {
  const t = useText()
  // The code is compared with undefined, so a code of 0 is looked up as well. The lookup may also
  // find nothing, which is why error is read with optional chaining below.
  const error = fault.code === undefined ? undefined : firmwareError(fault.code)
  // Used unless the firmware error is severe, which takes precedence over isError. An error that
  // is not severe gets the outlined icon but keeps the normal text colour; red is left to the
  // severe ones.
  const noticeIcon = fault.isError ? ErrorOutlineRounded : NotificationsNoneRounded
  // The message stands in a bdi element, so its direction follows its own text and not the page.
  // The line below is fixed left to right, which keeps the time before the error name in a
  // right-to-left layout too. Without a known error it holds the time alone.
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, px: 1.75, py: 1 }}>
      <SettingsIconBadge icon={error?.severe ? DangerousRounded : noticeIcon} />
      <Box sx={{ minWidth: 0 }}>
        <Typography
          variant="subtitle1"
          sx={{ color: error?.severe ? 'error.main' : 'text.primary', overflowWrap: 'anywhere' }}
        >
          <bdi>{t(receiverText(fault.message))}</bdi>
        </Typography>
        <Typography
          variant="body2"
          color="textSecondary"
          sx={{ fontSize: '0.82rem', overflowWrap: 'anywhere' }}
        >
          <bdi dir="ltr">
            {clockPart(new Date(fault.timeMs), ':')}
            {error && `  ·  ${error.name}`}
          </bdi>
        </Typography>
      </Box>
    </Box>
  )
}
