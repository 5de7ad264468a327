// What the conversation's screen moves, and what it tells the face of the field.
import { useRef } from 'react';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { faceBus } from '../face/face-bus.ts';
import { ARRIVE_CAP, useThreadArrival } from './arrival.ts';
import { caretPoint, useCaretGaze } from './caret-gaze.ts';
import { useFlowStep } from './flow-step.ts';
import { useComposerGlide } from './glide.ts';

// The tests look for their elements in the whole document, so a tree left by an earlier one would
// be found first.
afterEach(() => cleanup());

/**
 * The fixed sizes make the caret's place computable: border and padding put the text 9 px from the
 * edge, and half a line of 24 px adds 12 to reach the middle of the first line.
 */
function Field() {
  const field = useRef<HTMLTextAreaElement>(null);
  useCaretGaze(field);
  return (
    <textarea
      ref={field}
      style={{ width: 200, height: 90, font: '16px/24px monospace', padding: 8, border: '1px solid' }}
    />
  );
}

test('the caret is found in a text that breaks, and an empty field tells nothing', async () => {
  const seen: { x: number; y: number }[] = [];
  const stop = faceBus.on((event) => event.kind === 'caret' && seen.push(event));
  await render(<Field />);
  const field = document.querySelector('textarea')!;
  const { left, top } = field.getBoundingClientRect();
  await userEvent.click(field);
  // Gives an event that waits for the next frame time to arrive, so that the empty list means
  // something.
  await new Promise(requestAnimationFrame);
  expect(seen).toEqual([]);
  await userEvent.keyboard('a');
  await expect.poll(() => seen.length).toBeGreaterThan(0);
  expect(seen.at(-1)!.y - top).toBeCloseTo(9 + 12, -1);
  field.value = 'one two three four five six seven';
  field.setSelectionRange(0, 0);
  expect(caretPoint(field)!.x - left).toBeCloseTo(9, -1);
  // 33 is the end of the text, which breaks in a field this narrow. The caret is then in the
  // second line, at 9 + 24 + 12 = 45 px. A precision of -1 allows a difference of just under 5 px,
  // room enough for differing fonts.
  field.setSelectionRange(33, 33);
  expect(caretPoint(field)!.y - top).toBeCloseTo(9 + 24 + 12, -1);
  // Setting the value puts the caret at its end, some 720 px down in a field 90 px high. The point
  // may not lie below the field's edge.
  field.value = 'line\n'.repeat(30);
  expect(caretPoint(field)!.y).toBeLessThanOrEqual(field.getBoundingClientRect().bottom);
  expect(document.body.textContent).not.toContain('\u200b');
  stop();
});

/**
 * 300 px hold fifteen rows of 20 px, so rows 0 to 14 can be seen before anything is scrolled. An
 * unloaded thread has no rows yet.
 */
function Thread(props: { id: string; isLoaded?: boolean; isTurnActive?: boolean; rows?: number }) {
  const { id, isLoaded = true, isTurnActive = false, rows = 20 } = props;
  const scroller = useRef<HTMLDivElement>(null);
  useThreadArrival(scroller, { id, isLoaded, isTurnActive });
  return (
    <div ref={scroller} style={{ height: 300, overflow: 'auto' }}>
      {Array.from({ length: isLoaded ? rows : 0 }, (_, row) => (
        <p key={row} className="cht-msg" style={{ height: 20, margin: 0 }}>
          {row}
        </p>
      ))}
    </div>
  );
}

const arriving = () =>
  [...document.querySelectorAll<HTMLElement>('[data-arrive]')].map(
    (message) => `${message.textContent}:${message.style.getPropertyValue('--ds-i')}`,
  );

// Of the fifteen visible rows the last eight arrive, 7 to 14, and their index counts from 0 for
// the first that moves.
test('the last messages that can be seen arrive, once, in a thread that was there before', async () => {
  const { rerender } = await render(<Thread id="a" isLoaded={false} />);
  await rerender(<Thread id="a" />);
  expect(arriving()).toHaveLength(ARRIVE_CAP);
  expect(arriving().at(0)).toBe('7:0');
  expect(arriving().at(-1)).toBe('14:7');
  // Rows are keyed by their number, so React keeps the elements of the thread before. Their marks
  // have to be taken off, as nothing arrives while a turn is active.
  await rerender(<Thread id="b" isTurnActive />);
  expect(arriving()).toEqual([]);
  await rerender(<Thread id="c" rows={2} />);
  expect(arriving()).toEqual(['0:0', '1:1']);
  await expect.poll(arriving).toEqual([]);
});

function Talk({ isEmpty, top }: { isEmpty: boolean; top: number }) {
  const talk = useRef<HTMLDivElement>(null);
  useComposerGlide(talk, isEmpty);
  return (
    <div ref={talk}>
      <div style={{ height: top }} />
      <div className="cht-dock">field</div>
    </div>
  );
}

// The spacer's height sets how far the field has to go. 8 px is the least distance that glides; 7
// px is left as a jump.
test.each([
  [100, 108, 1],
  [100, 107, 0],
])('from %i to %i px the field glides %i times', async (from, to, glides) => {
  const { rerender } = await render(<Talk isEmpty top={from} />);
  await rerender(<Talk isEmpty={false} top={to} />);
  expect(document.querySelector('.cht-dock')!.getAnimations()).toHaveLength(glides);
  // The field moves again, but the talk was no longer empty before this render. The count stays
  // the same: a first glide is still running and no second one joins it.
  await rerender(<Talk isEmpty={false} top={300} />);
  expect(document.querySelector('.cht-dock')!.getAnimations()).toHaveLength(glides);
});

/**
 * Two decoys surround the real step: an active card outside the slot and a settled one inside it.
 * Neither may be read.
 */
function Build({ step, isBuilding }: { step: string; isBuilding: boolean }) {
  return (
    <div data-testid="chat-scroll">
      <output>{useFlowStep(isBuilding) ?? 'none'}</output>
      <i data-status="active" data-kind="elsewhere" />
      <div data-testid="chat-flow-slot">
        <i data-status="settled" data-kind="analyze" />
        <i data-status="active" data-kind={step} />
      </div>
    </div>
  );
}

test('the step of a build is known as it changes', async () => {
  const { rerender } = await render(<Build step="search" isBuilding />);
  const step = () => document.querySelector('output')!.textContent;
  await expect.poll(step).toBe('search');
  // Only an attribute changes here and the effect doesn't run again, so the new step can come only
  // through the observer.
  await rerender(<Build step="page" isBuilding />);
  await expect.poll(step).toBe('page');
  // The card still says that it is active; the step goes because the effect's cleanup resets it.
  await rerender(<Build step="page" isBuilding={false} />);
  await expect.poll(step).toBe('none');
});
