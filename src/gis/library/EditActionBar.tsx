import type { SvgIconComponent } from '@mui/icons-material'
import Add from '@mui/icons-material/Add'
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import EditOutlined from '@mui/icons-material/EditOutlined'
import Button from '@mui/material/Button'
import type { ReactNode } from 'react'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar } from '../../app/ui/actions.tsx'
import { useText } from '../../app/ui/hooks.tsx'

/** What Edit, Delete and the main button say when they have nothing to work on. */
export const selectRowFirst = tr('Select a row first', 'ابتدا یک سطر را انتخاب کنید')

/** The foot of a list whose selected row can be changed: Add, Edit, Delete and the main button. */
export function EditActionBar({
  onAdd,
  onEdit,
  onDelete,
  children,
}: {
  onAdd: () => void
  onEdit: () => void
  onDelete: () => void
  children: ReactNode
}) {
  return (
    <ActionBar>
      <SmallAction icon={Add} label={tr('Add', 'افزودن')} onClick={onAdd} />
      <SmallAction icon={EditOutlined} label={tr('Edit', 'ویرایش')} onClick={onEdit} />
      <SmallAction icon={DeleteOutlined} label={tr('Delete', 'حذف')} onClick={onDelete} />
      {children}
    </ActionBar>
  )
}

function SmallAction({
  icon: Icon,
  label,
  onClick,
}: {
  icon: SvgIconComponent
  label: Text
  onClick: () => void
}) {
  const t = useText()
  return (
    <Button
      variant="outlined"
      onClick={onClick}
      sx={{ flex: '0 0 auto', minWidth: 68, minHeight: 54, px: 0.5, py: 0.25, flexDirection: 'column' }}
    >
      <Icon aria-hidden sx={{ fontSize: 22 }} />
      <span style={{ fontSize: '0.85rem', lineHeight: 1.3 }}>{t(label)}</span>
    </Button>
  )
}
