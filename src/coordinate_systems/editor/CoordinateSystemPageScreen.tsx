/*
 * Chooses title and content for one group of the draft by the name of the page. The content
 * components get the shared draft holder, so Confirm has nothing to hand over and simply closes;
 * storing in the project is left to the editor screen. Grid to Ground supplies its whole screen
 * itself, while the others are placed in a common one.
 */
import type { ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { EllipsoidPage } from './EllipsoidPage.tsx'
import { type Draft, GridInForceNote } from './editorRows.tsx'
import { GridToGroundPage } from './GridToGroundPage.tsx'
import { ProjectionPage } from './ProjectionPage.tsx'
import { TransformationPage } from './TransformationPage.tsx'
import { transformations } from './transformations.ts'

/** The group of the definition that a page changes. */
export type CoordinateSystemPage = 'ellipsoid' | 'projection' | 'gridToGround' | keyof typeof transformations

/** One group of the open editor's draft. Leaving the page keeps what was changed there. */
export default function CoordinateSystemPageScreen({
  args: { page, draft },
  close,
}: ScreenProps<{ page: CoordinateSystemPage; draft: Draft }>) {
  // Also narrows the type of page: below this point it no longer includes "gridToGround", which
  // titles and the name passed to TransformationPage depend on.
  if (page === 'gridToGround') {
    return <GridToGroundPage title={tr('Grid to Ground', 'شبکه به زمین')} draft={draft} />
  }
  // The Record over the narrowed type makes a new transformation without a title here a compile
  // error.
  const titles: Record<typeof page, Text> = {
    ellipsoid: tr('Ellipsoid', 'بیضوی'),
    projection: tr('Projection', 'تصویر'),
    seven: transformations.seven.title,
    four: transformations.four.title,
    heightFit: transformations.heightFit.title,
    vertAdj: transformations.vertAdj.title,
    offsets: transformations.offsets.title,
  }
  return (
    <Screen
      title={titles[page]}
      footer={
        <ActionBar>
          <MainActionButton label={tr('Confirm', 'تأیید')} onClick={() => close()} />
        </ActionBar>
      }
    >
      {page === 'ellipsoid' ? (
        <EllipsoidPage draft={draft} />
      ) : page === 'projection' ? (
        <ProjectionPage draft={draft} />
      ) : (
        <TransformationPage name={page} draft={draft} />
      )}
      <GridInForceNote />
    </Screen>
  )
}
