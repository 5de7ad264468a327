// What came for an ask, or unasked: a file, several, or a value.
import type { ReactNode } from 'react';
import { W3Arrival } from '../../candidates/arrival-wrap.tsx';
import type { ArrivalItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';
import { Sender } from '../sender.tsx';
import { ArrivedAnswerView } from './arrived-answer.tsx';
import { arrivedParts } from './arrived-parts.ts';
import { ArrivedSet } from './arrived-set.tsx';
import { FileCard } from './file-card.tsx';
import { GiftLine } from './gift-line.tsx';
import { GiftSet } from './gift-set.tsx';
import { useIsNew } from './seen.ts';

/**
 * Draws what came as a row on the other side, and chooses one body for it: the parts of a gift
 * first, then a value, then several files, and otherwise a single card. Files count only once
 * their delivery is ready, so until then the card gets no file and has just the slot to go by. A
 * value is looked for in the first file alone, and that file is also what the wrapper around the
 * body gets.
 */
export function Arrival({ item, env, live }: RowProps<ArrivalItem>): ReactNode {
  const { ask, target, gift } = item;
  const isNew = useIsNew(target.id, env);
  const parts = arrivedParts(target, env.tm.state.files);
  const { slot, files } = parts;
  const answer = files[0]?.answer;
  const isLanding = env.tm.state.landed[target.id] === true;
  // The landed mark keeps the arrival going after the slot has left 'receiving': a slot that is
  // 'ready' with the mark set still counts as arriving.
  const isArriving = slot?.state === 'receiving' || isLanding;
  const isOwn = ask.scope === 'self' && !gift;
  return (
    <Row
      k={item.key}
      side="theirs"
      live={live}
      testId="teammate-arrival"
      data={{ 'data-new': isNew || undefined }}
    >
      <Sender env={env} target={target} as={isOwn ? 'computer' : undefined} />
      <div className="tt-came">
        <W3Arrival
          file={files[0] ?? null}
          host={env.host}
          arriving={isArriving ? { targetId: target.id, isLanding } : null}
        >
          {item.parts ? (
            <GiftSet env={env} item={item} parts={item.parts} />
          ) : answer ? (
            <ArrivedAnswerView env={env} item={item} answer={answer} />
          ) : files.length > 1 ? (
            <ArrivedSet env={env} item={item} parts={parts} />
          ) : (
            <FileCard env={env} item={item} file={files[0] ?? null} slot={slot} />
          )}
        </W3Arrival>
        {gift && <GiftLine env={env} senderId={target.ownerId} name={target.ownerName} />}
      </div>
    </Row>
  );
}
