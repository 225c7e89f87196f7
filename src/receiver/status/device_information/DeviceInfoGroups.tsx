/*
 * Draws device information that comes as titled groups: a bar of tabs for choosing a group and a
 * card with the rows of one group. The choice itself is held by the caller, which passes in the
 * selected index and hears of a new one through a callback. Tabs and cards find their icon through
 * the same lookup by title, so a group looks alike in both. Row values pass through a small
 * renderer that sets yes and no apart from other text.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import CellTowerRounded from '@mui/icons-material/CellTowerRounded'
import CheckRounded from '@mui/icons-material/CheckRounded'
import CloseRounded from '@mui/icons-material/CloseRounded'
import InfoOutlined from '@mui/icons-material/InfoOutlined'
import LanRounded from '@mui/icons-material/LanRounded'
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded'
import Box from '@mui/material/Box'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import Typography from '@mui/material/Typography'
import { Fragment } from 'react'
import { type Text, textIn } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../../../app/ui/rows.tsx'
import { colors, tint } from '../../../app/ui/theme.tsx'
import type { DeviceInfoSection } from '../../protocols/driver.ts'
import { receiverText } from '../../protocols/texts/receiverTexts.ts'
import { ReceiverInfoCard, ReceiverValue, StatusPill } from './infoBlocks.tsx'
import { groupIconFor, type InfoGroupIcon } from './information.ts'

/**
 * The Record type makes the compiler ask for an entry here whenever a new icon kind is added.
 */
const icons: Record<InfoGroupIcon, SvgIconComponent> = {
  network: LanRounded,
  radio: CellTowerRounded,
  other: MoreHorizRounded,
  information: InfoOutlined,
}

/**
 * Uses the English title whatever language is on screen, so the icon of a group does not change
 * with the language.
 */
const iconOf = ({ title }: { title: Text }) => icons[groupIconFor(textIn('en', title))]

/**
 * The tabs carry no value of their own, so Material UI identifies them by position; selected must
 * therefore be an index into groups, and onSelect receives one. The indicator is stretched to the
 * full height of the bar to form a filled pill, and the raised zIndex of the tabs keeps their
 * labels above it.
 */
export function DeviceInfoGroupTabBar({
  groups,
  selected,
  onSelect,
}: {
  groups: DeviceInfoSection[]
  selected: number
  onSelect: (index: number) => void
}) {
  const t = useText()
  return (
    <Box
      sx={{
        flex: 'none',
        mx: 2,
        my: 1,
        p: '4px',
        borderRadius: '16px',
        border: `1px solid ${tint(colors.outlineSoft, 50)}`,
        bgcolor: tint(colors.surfaceHighest, 50),
      }}
    >
      <Tabs
        value={selected}
        onChange={(_event, index) => onSelect(index)}
        variant="scrollable"
        scrollButtons={false}
        sx={{
          minHeight: 48,
          '& .MuiTabs-indicator': {
            height: '100%',
            borderRadius: '12px',
            boxShadow: `0 2px 8px ${tint(colors.primary, 28)}`,
          },
        }}
      >
        {groups.map((group, index) => {
          // The capital letter matters: JSX takes a lower-case name for an HTML element and not
          // for this variable.
          const Icon = iconOf(group)
          return (
            <Tab
              key={index}
              icon={<Icon sx={{ fontSize: 17 }} />}
              iconPosition="start"
              label={t(group.title)}
              sx={{
                minHeight: 48,
                minWidth: 0,
                px: 1.5,
                zIndex: 1,
                fontWeight: 600,
                color: 'text.secondary',
                '&.Mui-selected': { color: 'primary.contrastText', fontWeight: 700 },
              }}
            />
          )
        })}
      </Tabs>
    </Box>
  )
}

/**
 * Takes the icon and title separately, so it can head other content than a group card.
 */
export function InfoGroupHeading({ icon, title }: { icon: SvgIconComponent; title: Text }) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25, px: 0.5, pb: 1.25 }}>
      <SettingsIconBadge icon={icon} size={34} background={tint(colors.primaryContainer, 55)} />
      <Typography component="h2" variant="h6">
        {t(title)}
      </Typography>
    </Box>
  )
}

/**
 * The default icon is worked out from group, so group has to stay before icon in the parameter
 * pattern. Rows are keyed by position, which allows two rows with the same label. The divider is
 * drawn before each row but the first, so a single row has none.
 */
export function DeviceInfoGroupCard({
  group,
  icon: Icon = iconOf(group),
}: {
  /**
   * Asks only for a title and rows, so a caller can build a group by hand without a driver
   * section.
   */
  group: { title: Text; rows: { label: Text; value: string; monospace?: boolean }[] }
  icon?: SvgIconComponent
}) {
  const t = useText()
  return (
    <Box component="section">
      <InfoGroupHeading icon={Icon} title={group.title} />
      <ReceiverInfoCard padding="2px 14px">
        <Box component="dl" sx={{ m: 0 }}>
          {group.rows.map(({ label, value, monospace }, index) => (
            <Fragment key={index}>
              {index > 0 && <Box aria-hidden sx={{ height: '1px', bgcolor: tint(colors.outline, 35) }} />}
              <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, py: '13px', px: '2px' }}>
                <Typography component="dt" color="textSecondary" sx={{ flex: '5 1 0', minWidth: 0 }}>
                  {t(label)}
                </Typography>
                <Box component="dd" sx={{ m: 0, flex: '6 1 0', minWidth: 0, textAlign: 'end' }}>
                  <RowValue value={value} monospace={monospace} />
                </Box>
              </Box>
            </Fragment>
          ))}
        </Box>
      </ReceiverInfoCard>
    </Box>
  )
}

/**
 * Only the exact words Yes and No become a chip; yes in lower case or with a space after it stays
 * ordinary text. An empty value gets normal weight and the secondary colour, so that it stands
 * back from real ones.
 */
function RowValue({ value, monospace }: { value: string; monospace?: boolean }) {
  if (value === 'Yes' || value === 'No') return <YesNoChip yes={value === 'Yes'} />
  return (
    <Typography
      component="span"
      sx={{
        fontFamily: monospace ? 'monospace' : undefined,
        fontWeight: value === '' ? 400 : 700,
        color: value === '' ? 'text.secondary' : 'text.primary',
        overflowWrap: 'anywhere',
      }}
    >
      <ReceiverValue value={value} />
    </Typography>
  )
}

/**
 * Looks up the text by the same English word that the receiver value had, so the chip follows the
 * language of the app. The icon differs along with the colour, so the answer does not depend on
 * colour alone.
 */
function YesNoChip({ yes }: { yes: boolean }) {
  const Icon = yes ? CheckRounded : CloseRounded
  return (
    <StatusPill
      text={receiverText(yes ? 'Yes' : 'No')}
      color={yes ? '#2E7D32' : colors.muted}
      leading={<Icon aria-hidden sx={{ fontSize: 16 }} />}
    />
  )
}
