// What is seen while pictures are drawn: the request as it was understood, a drawing of each step, and how many are done.
import { type ReactNode, useMemo } from 'react';
import type { GenRun } from '#shared/service/generation.ts';
import { useNow } from '../../core/kit/use-now.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useImageRun } from '../../create/runs/image-run.ts';
import { formatEtaShort } from '../status/clocks.ts';
import { CardHeadline } from '../stream/headline.tsx';
import './cards.css';
import { type ImageGroup, type ImageRow, parseRequest, pickThoughts, thinkingPlan } from './image-request.ts';
import { Mark, ThinkingCanvas } from './thinking-canvas.tsx';

/** The request comes in word by word, a thought slowly as it would be written, and what was chosen row by row. */
const WORD_MS = 45;
/**
 * For each character: a thought of 40 characters takes 720 ms to appear.
 */
const CHAR_MS = 18;
const ROW_MS = 110;
const TICK_MS = 250;
const DEFAULT_PLAN_MS = 3000;
const DEFAULT_DRAW_MS = 15_000;
const DEFAULT_CONCURRENCY = 4;
/** The last thought stays for so long. */
const TAIL_MS = 2000;
/**
 * In the order in which they are shown. Each name must be a key of `ART` in the canvas, which
 * draws the finished picture for a name it doesn't have.
 */
const STEPS = ['read', 'compose', 'light', 'colour', 'draw'];

export function ImageRunCard(props: { folderPath: string; request: string; startedAt: number }): ReactNode {
  const run = useImageRun(props.folderPath, props.startedAt);
  return <ImageRunView run={run} request={props.request} startedAt={props.startedAt} />;
}

/**
 * The thoughts and the drawing follow the clock, not the run: its progress only feeds the count
 * and, through `total`, the estimated length. Only the state "done" ends them.
 */
export function ImageRunView(props: { run: GenRun | null; request: string; startedAt: number }): ReactNode {
  const { t } = useTranslation();
  const { run, startedAt } = props;
  // The clock renders this card again and again; the request is parsed anew only when its text
  // changes.
  const { prompt, groups } = useMemo(() => parseRequest(props.request), [props.request]);
  // Before there is a run, this reads as none of one, and a total of one shows no count.
  const { done = 0, total = 1 } = run?.progress ?? {};
  const isDone = run?.state === 'done';
  const elapsed = useTicks(startedAt, isDone);
  // Pictures are reckoned in batches of four: ten of them make three batches, so 45 seconds.
  const drawing = DEFAULT_DRAW_MS * Math.ceil(total / DEFAULT_CONCURRENCY);
  // One batch gives 3000 + 15,000 + 2000 = 20,000 ms, which makes 8 lines, 2312.5 ms apart.
  const { lines, everyMs } = thinkingPlan(DEFAULT_PLAN_MS + drawing + TAIL_MS);
  const thoughts = pickThoughts(lines);
  // Until the run is done it stops at the last thought, however long the drawing takes. Once done
  // it points one past the end, so no thought is live any more and those still shown get their
  // check mark.
  const current = isDone ? lines : Math.min(lines - 1, Math.floor(elapsed / everyMs));
  // The thoughts are spread over the five steps: with 8 lines, thought 2 gives 1.25 and so
  // "compose", thought 7 gives 4.375 and so "draw". Done needs its own case, since `current`
  // equals `lines` then and the index would fall outside the list.
  const step = isDone ? 'done' : STEPS[Math.floor((current / lines) * STEPS.length)]!;
  return (
    <div className="gir">
      <CardHeadline text={t(isDone ? 'genStream.image.done' : 'genStream.image.title')} animate />
      <div className="gir-room">
        <ThinkingCanvas step={step} />
        <div>
          <ol className="gir-thoughts">
            {thoughts.slice(Math.max(0, current - 2), current + 1).map((key) => {
              const text = t(key);
              const isLive = key === thoughts[current];
              return (
                <li key={key} data-live={isLive || undefined}>
                  <Mark done={!isLive} small />
                  <span style={{ animationDuration: `${CHAR_MS * text.length}ms` }}>{text}</span>
                </li>
              );
            })}
          </ol>
          <p className="gir-count" role="status">
            {total > 1 && t('genStream.image.count', { done, total })}{' '}
            <time>{formatEtaShort(elapsed / 1000)}</time>
          </p>
        </div>
      </div>
      <blockquote className="gir-prompt" dir="auto">
        {prompt.split(/(\s+)/).map((word, at) => (
          <span key={at} className="gss-word" style={{ animationDelay: `${(at / 2) * WORD_MS}ms` }}>
            {word.trim() ? word : '\u00a0'}
          </span>
        ))}
      </blockquote>
      {groups.map((group, at) => (
        <Group key={at} group={group} />
      ))}
    </div>
  );
}

function Group({ group }: { group: ImageGroup }): ReactNode {
  return (
    <section className="gir-group" data-kind={group.kind}>
      <h3 dir="auto">{group.label}</h3>
      <ul>
        {group.rows.map((row, at) => (
          <li key={at} dir="auto" style={{ animationDelay: `${ROW_MS * at}ms` }}>
            <Row row={row} />
          </li>
        ))}
      </ul>
    </section>
  );
}

function Row({ row }: { row: ImageRow }): ReactNode {
  // The order of these tests narrows the type: what has neither `text` nor `name` is a question
  // with its answer.
  if ('text' in row) return row.text;
  if ('name' in row) {
    return (
      <>
        <strong>{row.name}</strong> {row.desc}
      </>
    );
  }
  // The answer is drawn from its chips alone; `a` as a whole isn't shown.
  return (
    <>
      {row.q}{' '}
      {row.chips.map((chip) => (
        <span key={chip} className="gir-chip">
          {chip}
        </span>
      ))}
    </>
  );
}

function useTicks(startedAt: number, isOver: boolean): number {
  const now = useNow(TICK_MS, !isOver);
  // A start that lies ahead of the clock counts as 0; a negative time would lead to a thought and
  // a step before the first.
  return Math.max(0, now - startedAt);
}
