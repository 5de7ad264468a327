// The steps of a session, one under the other. A step opens to all that was sent and answered in it.
import { Timer } from 'lucide-react';
import { type ReactNode, useDeferredValue, useMemo, useState } from 'react';
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Pill } from '../kit/pieces.tsx';
import './ai-sessions.css';
import { type LogBox, stepBoxes } from './boxes.ts';
import { stepCallId } from './call-ids.ts';
import { computeCallLatencies, fmtLatency, inOrder, timeOf } from './call-latency.ts';
import { stepChannel } from './channels.ts';
import { Field, finderFor, Opened, SizeChips, statusStyle } from './timeline-pieces.tsx';
import { callSizes, pretty } from './values.ts';

/**
 * The steps may come in any order, but their numbers must be unique: latencies and sizes are
 * looked up by them, and they are the keys of the list. All hooks stand before the early return
 * for an empty session, since React needs them in the same order at each render.
 */
export function SessionTimeline({ steps }: { steps: readonly AiStep[] }): ReactNode {
  const [typed, setTyped] = useState('');
  // Megabytes are looked through: typing goes first.
  const q = useDeferredValue(typed);
  // These memos hang on the array itself. A caller that makes a new array at each render has
  // everything worked out again at each keystroke.
  const ordered = useMemo(() => inOrder(steps), [steps]);
  const latencies = useMemo(() => computeCallLatencies(steps), [steps]);
  const sizes = useMemo(() => callSizes(steps), [steps]);
  const found = useMemo(() => stepsWith(ordered, q), [ordered, q]);
  // Taken from the whole session and not from what was found, so a step keeps its "+" time while
  // somebody searches.
  const began = timeOf(ordered[0]?.ts);
  if (ordered.length === 0) return <EmptyNote title="Nothing was written down of this session." />;
  return (
    <div className="sas-timeline">
      <div className="pst-bar">
        <input
          type="search"
          className="ds-field"
          aria-label="Find in the steps"
          placeholder="Find in the steps"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <small role="status">{q && `In ${found.length} of ${ordered.length} steps`}</small>
      </div>
      <ol>
        {found.map((step) => {
          const latency = latencies.get(step.seq);
          // Only steps whose channel is of the kind "ai" have sizes; for others this is undefined
          // and no chips are drawn.
          const size = sizes.get(step.seq);
          const at = timeOf(step.ts);
          const channel = stepChannel(step.type);
          const callId = stepCallId(step);
          return (
            <li key={step.seq}>
              <Opened
                className="sas-step"
                summary={
                  <>
                    <b>
                      #{step.seq} {step.type}
                    </b>
                    {callId && <code>{callId}</code>}
                    <span className="sas-channel" data-channel={channel.kind}>
                      {channel.label}
                    </span>
                    {step.status && <Pill tone={statusStyle(step.status)}>{step.status}</Pill>}
                    {latency !== undefined && (
                      <span className="sas-time" title="How long it took">
                        <Timer size={14} aria-hidden="true" /> {fmtLatency(latency)}
                      </span>
                    )}
                    {at !== undefined && began !== undefined && (
                      <small title="Since the first step">+{fmtLatency(at - began)}</small>
                    )}
                    {size && <SizeChips call={size} />}
                  </>
                }
              >
                {() => <Boxes step={step} q={q} />}
              </Opened>
            </li>
          );
        })}
      </ol>
    </div>
  );
}

/**
 * Boxes without text are dropped first, so the note about nothing sent also appears when boxes
 * exist but are all empty. The labels serve as keys and so have to differ within a step.
 */
function Boxes({ step, q }: { step: AiStep; q: string }): ReactNode {
  const boxes = stepBoxes(step).filter(({ body }) => pretty(body) !== '');
  if (boxes.length === 0) return <p className="sas-none">Nothing was sent and nothing came back.</p>;
  // A collapsed box is an Opened inside an Opened: its text is drawn at the second opening.
  return boxes.map((box) =>
    box.collapsed ? (
      <Opened key={box.label} className="sas-closed" summary={<ClosedTitle box={box} q={q} />}>
        {() => <Field label="Text" value={box.body} q={q} />}
      </Opened>
    ) : (
      <Field key={box.label} label={plain(box.label)} value={box.body} q={q} />
    ),
  );
}

/**
 * The body isn't drawn while the box is closed, so a match in it would go unseen; the mark in the
 * title tells of it. The finder is made anew here, so test() starts at the beginning of the text.
 */
function ClosedTitle({ box, q }: { box: LogBox; q: string }): ReactNode {
  return (
    <>
      <span className="sas-label">{plain(box.label)}</span>
      {finderFor(q)?.test(pretty(box.body)) && <mark>found in it</mark>}
    </>
  );
}

/** The step's own line names its call. */
const plain = (label: string): string => label.replace(/ · `.*`$/, '');

/**
 * Looks through the type of a step and the same texts that its boxes show, closed ones too. The
 * status and the labels of the boxes aren't searched. Without a query the very same array comes
 * back.
 */
function stepsWith(steps: readonly AiStep[], q: string): readonly AiStep[] {
  const finder = finderFor(q);
  if (!finder) return steps;
  return steps.filter((step) => {
    const texts = [step.type, ...stepBoxes(step).map(({ body }) => pretty(body))];
    // One finder serves all the texts. search() ignores the place where a g pattern last stopped;
    // test() would go on from there in the next text and could miss a match.
    return texts.some((text) => text.search(finder) !== -1);
  });
}
