/*
 * Draws a PermissionChecklist as rows, with a count of what is allowed and a button that asks for
 * everything still open. The page holds no answers itself: a click goes to the checklist, the
 * checklist publishes a new state, and useValue brings that state back into the rows. The owner
 * learns through onAnswered whether each listed kind has an answer; a refusal counts as one. The
 * checklist records nothing until it is opened, so opening and closing it is tied to the life of
 * the page.
 */
import Check from '@mui/icons-material/CheckRounded'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import CircularProgress from '@mui/material/CircularProgress'
import { useEffect, useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { browserPermissions } from '../../platform/permissions.ts'
import { monospace, night } from '../art/night.ts'
import { permissionRows, slideTexts, onboardingTexts as texts } from './onboardingTexts.ts'
import {
  allAnswered,
  canBeAsked,
  countAllowed,
  type PermissionAnswer,
  PermissionChecklist,
  type PermissionKind,
} from './permissionChecklist.ts'
import { SlideCaption } from './slides.tsx'

/** Asks for the permissions; tells its owner whether each of them has an answer. */
export function PermissionsPage({ onAnswered }: { onAnswered: (answered: boolean) => void }) {
  const t = useText()
  // The initializer function runs once per mounted page. A checklist built in the render body
  // would be a new one each time, losing the answers and running the effect below again.
  const [checklist] = useState(() => new PermissionChecklist(browserPermissions))
  const state = useValue(checklist.state)
  const answered = allAnswered(state)
  // Opening subscribes to permission changes and reads the current statuses without asking the
  // user. After closing, the checklist drops whatever a pending question still brings, and a
  // running requestAll stops before its next kind.
  useEffect(() => {
    void checklist.open()
    return () => checklist.close()
  }, [checklist])
  // Reports once on mount, then on each change of the result. The answer can go back from true to
  // false, because the list may grow once the system level is known. The owner should pass a
  // stable function, as a new one runs this again.
  useEffect(() => onAnswered(answered), [answered, onAnswered])

  // False comes back just for a blocked kind whose settings the app could not open, so the message
  // tells the user the way there. A plain refusal gives true and shows in the row instead.
  async function request(kind: PermissionKind): Promise<void> {
    if (!(await checklist.request(kind))) showMessage(texts.blocked, { durationMs: 8000 })
  }

  // With location, bluetooth and files allowed out of five kinds, the count reads 3/5. The button
  // for all disappears once no listed kind is undecided or denied, since blocked kinds need the
  // settings and missing ones can't be granted.
  return (
    <>
      <SlideCaption {...slideTexts.ready} minHeight={92} />
      <Box sx={{ minHeight: 48, display: 'flex', alignItems: 'center', gap: '8px', fontSize: 12 }}>
        <span style={{ color: night.dim }}>{t(texts.permissions)}</span>
        <bdi style={{ fontFamily: monospace, color: night.grey }}>
          {countAllowed(state)}/{state.listed.length}
        </bdi>
        <Box sx={{ flex: 1 }} />
        {state.listed.some((kind) => canBeAsked(state, kind)) && (
          <ButtonBase
            disabled={state.busy !== undefined}
            onClick={() => void checklist.requestAll()}
            sx={{
              minHeight: 48,
              px: 1,
              borderRadius: '10px',
              fontSize: 13.5,
              fontWeight: 700,
              color: night.amber,
              '&.Mui-disabled': { opacity: 0.5 },
            }}
          >
            {t(texts.allowAll)}
          </ButtonBase>
        )}
      </Box>
      <Box
        sx={{
          borderRadius: '18px',
          overflow: 'hidden',
          bgcolor: night.panel,
          border: `1px solid ${night.line}`,
        }}
      >
        {state.listed.map((kind, index) => (
          <PermissionRow
            key={kind}
            kind={kind}
            answer={state.answers[kind]}
            asking={state.busy === kind}
            disabled={state.busy !== undefined}
            first={index === 0}
            onClick={() => void request(kind)}
          />
        ))}
      </Box>
    </>
  )
}

function PermissionRow({
  kind,
  answer,
  asking,
  disabled,
  first,
  onClick,
}: {
  kind: PermissionKind
  answer: PermissionAnswer | undefined
  /**
   * True for the one row whose question is open; it shows the spinner. While any question is open,
   * disabled is true for all rows, so a second one can't be started.
   */
  asking: boolean
  disabled: boolean
  first: boolean
  onClick: () => void
}) {
  const t = useText()
  const { badge, title, description } = permissionRows[kind]
  // Must be a six-digit hex colour, because the badge appends two digits for the opacity: 1F is
  // 31/255, about 12%, and 59 is 89/255, about 35%. Another notation would give invalid CSS.
  const color = answer === undefined ? night.amber : answer === 'allowed' ? night.green : night.grey
  // Blocked reads the same as denied here; the two differ in the label at the end of the row,
  // which offers the settings for a blocked kind.
  const status = {
    allowed: texts.allowed,
    denied: texts.denied,
    blocked: texts.denied,
    missing: texts.missing,
  }
  // The whole row is the button, so the label at its end is a plain box: a button inside a button
  // is invalid HTML. Allowed and missing rows are disabled because the checklist would do nothing
  // for them, and a missing one has no label either.
  return (
    <ButtonBase
      disabled={disabled || answer === 'allowed' || answer === 'missing'}
      onClick={onClick}
      sx={{
        width: '100%',
        minHeight: 62,
        px: '14px',
        py: '10px',
        gap: '12px',
        textAlign: 'start',
        color: night.text,
        borderTop: first ? undefined : '1px solid rgba(255, 255, 255, 0.07)',
      }}
    >
      <Box
        aria-hidden
        sx={{
          flex: 'none',
          width: 34,
          height: 34,
          display: 'grid',
          placeItems: 'center',
          borderRadius: '10px',
          fontFamily: monospace,
          fontSize: 10,
          color,
          bgcolor: `${color}1F`,
          border: `1px solid ${color}59`,
        }}
      >
        {badge}
      </Box>
      <Box
        sx={{
          flex: 1,
          minWidth: 0,
          '& > *': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
        }}
      >
        <Box sx={{ fontSize: 15, fontWeight: 600 }}>{t(title)}</Box>
        <Box sx={{ fontSize: 12.5, color: answer === undefined ? night.grey : color }}>
          {t(answer === undefined ? description : status[answer])}
        </Box>
      </Box>
      {asking ? (
        <CircularProgress size={26} sx={{ color: night.amber }} />
      ) : answer === 'allowed' ? (
        <Box
          sx={{
            width: 26,
            height: 26,
            display: 'grid',
            placeItems: 'center',
            borderRadius: '50%',
            color: night.green,
            bgcolor: `${night.green}26`,
          }}
        >
          <Check aria-hidden sx={{ fontSize: 18 }} />
        </Box>
      ) : (
        answer !== 'missing' && (
          <Box
            sx={{
              px: '14px',
              py: '6px',
              borderRadius: 99,
              fontSize: 13,
              fontWeight: 600,
              color: night.amber,
              border: `1px solid ${night.amber}73`,
            }}
          >
            {t(answer === 'blocked' ? texts.settings : texts.allow)}
          </Box>
        )
      )}
    </ButtonBase>
  )
}
