/*
 * Shows the outcome of an export in a dialog: figures in cells, the folder, a list of download
 * links, and tiles to open the folder, share or download the files, and copy the path. The
 * readable folder name is fetched from the engine first, so the dialog itself gets a finished
 * string and has nothing to load. Inside the dialog the actions share one problem text, which a
 * later success clears. A summary without files is valid too: the folder, links and tiles then
 * drop out, and the title, rows, notes and the OK button remain.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import Check from '@mui/icons-material/Check'
import CheckCircle from '@mui/icons-material/CheckCircle'
import ContentCopy from '@mui/icons-material/ContentCopy'
import Download from '@mui/icons-material/Download'
import FolderOpen from '@mui/icons-material/FolderOpen'
import Info from '@mui/icons-material/Info'
import InsertDriveFileOutlined from '@mui/icons-material/InsertDriveFileOutlined'
import PhotoOutlined from '@mui/icons-material/PhotoOutlined'
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import SdStorageOutlined from '@mui/icons-material/SdStorageOutlined'
import Share from '@mui/icons-material/Share'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import Link from '@mui/material/Link'
import Typography from '@mui/material/Typography'
import { useEffect, useState } from 'react'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { openDialog } from '../../app/navigation.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { Notice } from '../../app/ui/cards.tsx'
import { LayerTitle } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { callEngine } from '../../platform/engine.ts'
import { canShareFiles, downloadAddress, downloadFiles, shareFiles } from '../../platform/fileExchange.ts'
import { fileNameOf } from './exportFiles.ts'
import { type ExportSummary, exportMimeType, openExportFolder } from './exportSummary.ts'

/** Words that go along when the files are shared. */
interface ShareWords {
  /**
   * Both are translated at the moment of sharing, in the language then in use.
   */
  subject: Text
  text: Text
}

/** Tells what an export has written, and hands the files on. To be shown after every export. */
export async function showExportSummary(summary: ExportSummary, words?: ShareWords): Promise<void> {
  // Cuts the last slash and what follows: /a/b/points.csv gives /a/b. The first file stands for
  // the rest, so the files of one summary are expected to share a folder. With no files this is
  // undefined.
  const folder = summary.files[0]?.replace(/\/[^/]*$/, '')
  // If the engine cannot name the folder, its raw path is shown instead: a failure here must not
  // hide the result of an export that has already been written. Without a folder the engine is not
  // asked.
  const place = folder && (await callEngine('files', 'locate', { path: folder }).catch(() => folder))
  await openDialog((close) => (
    <ExportSummaryDialog summary={summary} place={place ?? ''} words={words} close={close} />
  ))
}

/**
 * Keyed by the kinds of the summary's rows, so a kind added there fails the type check until it
 * gets an icon here.
 */
const rowIcons: Record<ExportSummary['rows'][number]['kind'], SvgIconComponent> = {
  points: PlaceOutlined,
  photos: PhotoOutlined,
  size: SdStorageOutlined,
  files: InsertDriveFileOutlined,
}

/**
 * How long the copy tile keeps its tick, in milliseconds, counted from the latest copy.
 */
const COPIED_MS = 1800

function ExportSummaryDialog({
  summary: { title, rows, files, notes },
  place,
  words,
  close,
}: {
  /**
   * Its rows, files and notes may each be empty; the part of the dialog that belongs to an empty
   * list is left out.
   */
  summary: ExportSummary
  /** The folder of the files as people find it on the device. */
  place: string
  /**
   * Undefined when the files are to be shared without any accompanying words.
   */
  words: ShareWords | undefined
  close: () => void
}) {
  const t = useText()
  // Counts successful copies instead of just noting that one happened. A second copy while the
  // tick is still showing would not change a boolean, so the effect below would not run again and
  // the first timer would end the tick early.
  const [copies, setCopies] = useState(0)
  const [copied, setCopied] = useState(false)
  // One slot for copying, sharing and opening the folder, so the latest outcome replaces the
  // earlier one. The result of openExportFolder goes straight in here, and undefined removes the
  // notice.
  const [problem, setProblem] = useState<Text>()
  const hasFiles = files.length > 0

  // Restarts the tick's time on each copy. With copies at 0 ms and 1000 ms, the cleanup cancels
  // the timer due at 1800 ms and the tick lasts until 2800 ms.
  useEffect(() => {
    // The effect also runs when the dialog appears, before anything has been copied; without this
    // check the tile would start out ticked.
    if (copies === 0) return
    setCopied(true)
    const timer = setTimeout(() => setCopied(false), COPIED_MS)
    // Runs before the next copy's timer is set and also when the dialog goes away, so no timer
    // outlives it.
    return () => clearTimeout(timer)
  }, [copies])

  async function copyPlace(): Promise<void> {
    // Catches a refused write as well as a missing navigator.clipboard, which browsers withhold
    // from pages outside a secure context.
    try {
      await navigator.clipboard.writeText(place)
      setProblem(undefined)
      // Comes after the awaited write, so a failed copy shows no tick.
      setCopies(copies + 1)
    } catch {
      setProblem(tr('The path could not be copied.', 'کپی کردن مسیر ممکن نشد.'))
    }
  }

  async function share(): Promise<void> {
    try {
      // Each path gets its own MIME type, as one export can write files of different kinds. Absent
      // words pass through as undefined.
      await shareFiles(
        files.map((path) => ({ path, mimeType: exportMimeType(path) })),
        words && { title: t(words.subject), text: t(words.text) },
      )
      setProblem(undefined)
    } catch (error) {
      // The technical cause goes to the log, while the user gets a fixed sentence in their own
      // language.
      engineDebugLog(`export: share failed: ${errorText(error)}`)
      setProblem(tr('Could not share the exported file.', 'اشتراک‌گذاری فایل خروجی ممکن نشد.'))
    }
  }

  // An export that wrote nothing gets a neutral sign rather than the green tick of success.
  const MainIcon = hasFiles ? CheckCircle : Info
  return (
    <Box sx={{ p: 2.5, display: 'grid', gap: 2 }}>
      <Box sx={{ display: 'grid', justifyItems: 'center', gap: 1, textAlign: 'center' }}>
        <MainIcon aria-hidden sx={{ fontSize: 56 }} color={hasFiles ? 'success' : 'action'} />
        <LayerTitle>{t(title)}</LayerTitle>
      </Box>
      {rows.length > 0 && (
        <Box sx={{ display: 'flex', gap: 1 }}>
          {rows.map(({ kind, label, value }) => {
            // The kind also serves as the React key of the cell, so a summary should hold at most
            // one row of each kind.
            const Icon = rowIcons[kind]
            return (
              <Box key={kind} sx={cell}>
                <Icon aria-hidden color="primary" />
                <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
                  <bdi>{value}</bdi>
                </Typography>
                <Typography variant="body2" color="textSecondary">
                  {t(label)}
                </Typography>
              </Box>
            )
          })}
        </Box>
      )}
      {hasFiles && (
        <>
          <Box>
            <Typography variant="body2" color="textSecondary">
              {t(tr('Saved to', 'ذخیره شد در'))}
            </Typography>
            <Typography dir="ltr" sx={{ userSelect: 'text', overflowWrap: 'anywhere', textAlign: 'start' }}>
              {place}
            </Typography>
          </Box>
          <Box
            sx={{ maxHeight: 156, overflow: 'auto', border: 1, borderColor: 'divider', borderRadius: '14px' }}
          >
            {files.map((path) => (
              <Link
                key={path}
                href={downloadAddress(path)}
                download
                aria-label={t(joinTexts(tr('Download ', 'دانلود '), fileNameOf(path)))}
                dir="ltr"
                underline="none"
                sx={{ display: 'flex', alignItems: 'center', gap: 1, minHeight: 48, px: 1.25 }}
              >
                <InsertDriveFileOutlined aria-hidden sx={{ fontSize: 20 }} />
                <Box sx={{ flex: 1, minWidth: 0, overflowWrap: 'anywhere', fontSize: '0.9rem' }}>
                  <FileName name={fileNameOf(path)} />
                </Box>
                <Download aria-hidden sx={{ fontSize: 20 }} />
              </Link>
            ))}
          </Box>
          <Box sx={{ display: 'flex', gap: 1 }}>
            <ExportActionTile
              icon={FolderOpen}
              label={tr('Open folder', 'باز کردن پوشه')}
              onClick={() => void openExportFolder(files[0]).then(setProblem)}
            />
            {canShareFiles() ? (
              <ExportActionTile
                icon={Share}
                label={tr('Share', 'اشتراک‌گذاری')}
                onClick={() => void share()}
              />
            ) : (
              <ExportActionTile
                icon={Download}
                label={tr('Download', 'دانلود')}
                onClick={() => downloadFiles(files)}
              />
            )}
            <ExportActionTile
              icon={copied ? Check : ContentCopy}
              label={copied ? tr('Copied', 'کپی شد') : tr('Copy path', 'کپی مسیر')}
              done={copied}
              onClick={() => void copyPlace()}
            />
          </Box>
        </>
      )}
      {problem && <Notice kind="error" text={problem} />}
      {notes.length > 0 && <Notice text={notes.map(t).join('\n')} />}
      <Button variant="contained" onClick={close} sx={{ minHeight: 50 }}>
        {t(tr('OK', 'تأیید'))}
      </Button>
    </Box>
  )
}

/**
 * Equal shares of the row's width. Without minWidth 0 a flex item refuses to get narrower than its
 * content, and a long value would push its neighbours out instead of wrapping.
 */
const cell = {
  flex: 1,
  minWidth: 0,
  display: 'grid',
  justifyItems: 'center',
  alignContent: 'start',
  gap: 0.25,
  p: 1,
  textAlign: 'center',
  borderRadius: '14px',
  bgcolor: colors.background,
}

function ExportActionTile({
  icon: Icon,
  label,
  done,
  onClick,
}: {
  icon: SvgIconComponent
  label: Text
  done?: boolean
  onClick: () => void
}) {
  const t = useText()
  // Must be a six-digit hex colour, because two-digit opacities are appended below: 52 for the
  // border, about 32 %, and 17 for the ground, about 9 %.
  const color = done ? colors.success : colors.primary
  return (
    <ButtonBase
      onClick={onClick}
      sx={{
        flex: 1,
        flexDirection: 'column',
        gap: 0.5,
        py: 1,
        px: 0.75,
        borderRadius: '14px',
        border: `1px solid ${color}52`,
        bgcolor: `${color}17`,
        color,
        fontWeight: 600,
        fontSize: '0.9rem',
      }}
    >
      <Icon aria-hidden sx={{ fontSize: 28 }} />
      {t(label)}
    </ButtonBase>
  )
}

/** The date and the ending stay behind the name, also when that is Persian. */
function FileName({ name }: { name: string }) {
  // Takes the file ending plus a run of digits, capitals and underscores right before it:
  // Road_20240305_1200.csv splits into Road and _20240305_1200.csv, whereas my_file.csv splits
  // into my_file and .csv. Only the first part goes into bdi, which keeps its writing direction
  // from reordering the rest. A name without an ending stays whole.
  const ending = /(_[\dA-Z_]+)?\.\w+$/.exec(name)?.[0] ?? ''
  return (
    <>
      <bdi>{name.slice(0, name.length - ending.length)}</bdi>
      {ending}
    </>
  )
}
