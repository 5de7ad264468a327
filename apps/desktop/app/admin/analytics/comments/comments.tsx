// Who comments, where, and whether they do it again.
import type { ReactNode } from 'react';
import type { CommentStats } from '#shared/service/admin/analytics/comments.ts';
import { Tile, Tiles } from '../sheet/figures.tsx';
import { fmtInt, plural } from '../sheet/numbers.ts';
import { rangeLabel } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { SheetControls } from '../sheet/sheet-controls.tsx';
import { deletionsNote } from './boxes.ts';
import { fmtDuration } from './duration.ts';
import { Retention } from './retention.tsx';
import { Surfaces } from './surfaces.tsx';
import { EditorDoors, OnPublishedPages } from './ways.tsx';

export function SysAdminComments(): ReactNode {
  const address = useSheetAddress();
  const figures = useFigures('analytics/comments', address.query);
  const controls = <SheetControls address={address} countries={figures.answer?.countries} />;
  return (
    <Sheet question="Do people talk to each other in pages?" figures={figures} controls={controls} lede={lede}>
      {(answer) => (
        <>
          <Totals answer={answer} />
          <Surfaces answer={answer} index={1} />
          <EditorDoors ui={answer.ui} index={2} />
          <OnPublishedPages answer={answer} index={3} />
          <Retention r={answer.retention} index={4} />
          <small>Deleted: {deletionsNote(answer.deletes)}. Guests count, too.</small>
        </>
      )}
    </Sheet>
  );
}

export function lede({ totals, medianReplyMs, window }: CommentStats): string {
  const range = rangeLabel(window.days);
  if (totals.comments === 0) return `Nobody counted here has commented in ${range}.`;
  const people = `${plural(totals.people, 'person', 'people')} wrote ${plural(totals.comments, 'comment', 'comments')} in ${range}.`;
  if (medianReplyMs === null) return people;
  return `${people} Half of the threads that got an answer had it within ${fmtDuration(medianReplyMs)}.`;
}

function Totals({ answer }: { answer: CommentStats }): ReactNode {
  const { totals, medianReplyMs } = answer;
  return (
    <Tiles>
      <Tile
        label="Comments"
        value={fmtInt(totals.comments)}
        sub={plural(totals.threads, 'thread', 'threads')}
      />
      <Tile
        label="People"
        value={fmtInt(totals.people)}
        sub={`in ${plural(totals.workspaces, 'workspace', 'workspaces')}`}
      />
      <Tile label="First answer" value={fmtDuration(medianReplyMs)} sub="half of them come sooner" />
    </Tiles>
  );
}
