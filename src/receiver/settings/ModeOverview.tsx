/*
 * Lays out the page from which a base or rover datalink is chosen, inside the common receiver
 * page. One tab opens the form of a datalink through its tile, the other applies, edits or deletes
 * stored configurations. Both are blocked while no fitting receiver is connected, and the stored
 * ones also while settings are being sent. The list follows its store, so a deleted or newly
 * active configuration shows without further steps here.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import BookmarkBorder from '@mui/icons-material/BookmarkBorder'
import Box from '@mui/material/Box'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import { type ReactNode, useState } from 'react'
import { type Text, tr } from '../../app/texts.ts'
import { OptionTile } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText, useValue } from '../../app/ui/hooks.tsx'
import { applyConfiguration } from './applyForm.ts'
import { applyProgress } from './applySettings.ts'
import { ReceiverPage, useTakesSettings } from './ReceiverPage.tsx'
import { SavedConfigurationCard } from './SavedConfigurationCard.tsx'
import type { Configurations, SavedConfiguration, SettingsForm } from './settingsForm.ts'

/** A way in which corrections travel. */
export interface DatalinkTile {
  title: Text
  description: Text
  icon: SvgIconComponent
  color: string
  /** The receiver uses it now. */
  selected: boolean
  /** Why it can't be chosen here; stands in place of the description. */
  whyNot?: Text
  /**
   * Called on a tap, which is possible only when the receiver is ready and whyNot is not set.
   */
  open: () => void
}

/**
 * The page before a base or rover form: what the receiver does now, one tile for each datalink, and the saved
 * configurations with their one tap.
 */
export function ModeOverview<V extends object, R extends SavedConfiguration>({
  title,
  form,
  questions,
  polls,
  state,
  tiles,
  tap = 'apply',
  onEdit,
  onDeleted,
}: {
  title: Text
  form: SettingsForm<V, R>
  questions?: string[]
  /** What the state card needs to stay true while the page is open. */
  polls?: string[]
  /** The card of what the receiver reports. */
  state: ReactNode
  tiles: DatalinkTile[]
  /** What a tap on a saved configuration does. */
  tap?: 'apply' | 'edit' | 'nothing'
  /**
   * Without it the saved configurations get no edit action, and a tap set to "edit" does nothing.
   */
  onEdit?: (record: R) => void
  /** For what was stored along with it. */
  onDeleted?: (record: R) => void
}) {
  const t = useText()
  const [tab, setTab] = useState<'new' | 'saved'>('new')
  const ready = useTakesSettings(form.family)
  // In the tiles, whyNot and open are taken out before the rest is spread, as the tile component
  // gets them as description, disabled and onClick. The translated title is the key, so no two
  // tiles may share one. A form without configurations leaves the second tab empty.
  return (
    <ReceiverPage title={title} family={form.family} questions={questions} polls={polls}>
      {state}
      <Tabs variant="fullWidth" value={tab} onChange={(_event, next) => setTab(next)}>
        <Tab value="new" label={t(tr('NEW', 'جدید'))} />
        <Tab value="saved" label={t(tr('CONFIGURATIONS', 'پیکربندی‌ها'))} />
      </Tabs>
      {tab === 'new' ? (
        <Box sx={{ display: 'grid', gap: 1.25 }}>
          {tiles.map(({ whyNot, open, ...tile }) => (
            <OptionTile
              key={t(tile.title)}
              {...tile}
              description={whyNot ?? tile.description}
              disabled={!ready || whyNot !== undefined}
              onClick={open}
            />
          ))}
        </Box>
      ) : (
        form.configurations && (
          <SavedConfigurations
            form={form}
            configurations={form.configurations}
            ready={ready}
            tap={tap}
            onEdit={onEdit}
            onDeleted={onDeleted}
          />
        )
      )}
    </ReceiverPage>
  )
}

/**
 * A component of its own because its hooks need a store: the page draws it only when the form has
 * configurations, and a hook must not be called under a condition.
 */
function SavedConfigurations<V extends object, R extends SavedConfiguration>({
  form,
  configurations: { store, summary },
  ready,
  tap,
  onEdit,
  onDeleted,
}: {
  form: SettingsForm<V, R>
  configurations: Configurations<V, R>
  ready: boolean
  tap: 'apply' | 'edit' | 'nothing'
  onEdit?: (record: R) => void
  onDeleted?: (record: R) => void
}) {
  const records = useNotified(store, () => store.records)
  const activeId = useNotified(store, () => store.activeId)
  // Progress is shared by the whole app, so while any configuration is on its way every card is
  // disabled and no second run can be started from here.
  const busy = useValue(applyProgress) !== undefined
  // Comes after all hooks, so their number stays the same when the first record is added or the
  // last one goes.
  if (records.length === 0) {
    return (
      <EmptyState
        icon={BookmarkBorder}
        title={tr('No saved configurations yet.', 'هنوز پیکربندی ذخیره‌شده‌ای نیست.')}
        text={tr(
          'Apply or Save a datalink from the NEW tab to create one.',
          'از تب «جدید» یک لینک داده را اعمال یا ذخیره کنید تا ساخته شود.',
        )}
      />
    )
  }
  return (
    <Box sx={{ display: 'grid', gap: 1.25 }}>
      {records.map((record) => {
        // Not awaited: the course of the run shows through applyProgress, which also disables the
        // cards.
        const apply = (): void => void applyConfiguration(form, record)
        // Stays undefined when the page can't edit, and the card receives just that.
        const edit = onEdit && (() => onEdit(record))
        return (
          <SavedConfigurationCard
            key={record.id}
            name={record.name}
            isCurrent={record.id === activeId}
            rows={summary(record)}
            disabled={busy || !ready}
            onTap={{ apply, edit, nothing: undefined }[tap]}
            onApply={apply}
            onEdit={edit}
            onDelete={async () => {
              // The page hears of it only after the record is gone from the store. If deleting
              // fails, onDeleted is not called and what was stored along with the record stays.
              await store.delete(record.id)
              onDeleted?.(record)
            }}
          />
        )
      })}
    </Box>
  )
}
