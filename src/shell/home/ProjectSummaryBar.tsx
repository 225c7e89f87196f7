/*
 * Shows the active project's name in the middle of a thin line and the version at its end, and
 * renders nothing while no project is active.
 */
import FolderSpecialOutlined from '@mui/icons-material/FolderSpecialOutlined'
import Box from '@mui/material/Box'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { appVersionText } from '../../app/version.ts'
import { projectDisplayName, projectList } from '../../project/projectList.ts'

/** The active project, to which all that is measured belongs, and the app's version. */
export function ProjectSummaryBar() {
  // The name of an unnamed project follows the language.
  useText()
  // Read again whenever the list notifies, so a switch of project shows up without a prop from the
  // screen.
  const project = useNotified(projectList, () => projectList.active)
  if (!project) return null
  return (
    <Box
      sx={{
        position: 'relative',
        display: 'flex',
        alignItems: 'center',
        justifyContent: 'center',
        gap: '6px',
        minHeight: 28,
        px: '84px',
        fontSize: '0.85rem',
        color: 'text.secondary',
      }}
    >
      <FolderSpecialOutlined aria-hidden sx={{ fontSize: 16 }} />
      <Box component="bdi" sx={ellipsis}>
        <strong>{projectDisplayName(project)}</strong>
      </Box>
      <Box component="bdi" sx={{ ...ellipsis, position: 'absolute', insetInlineEnd: 14, maxWidth: 76 }}>
        v{appVersionText}
      </Box>
    </Box>
  )
}

/**
 * The three belong together: without nowrap the text would wrap, and without hidden overflow no
 * dots would appear.
 */
const ellipsis = { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' }
