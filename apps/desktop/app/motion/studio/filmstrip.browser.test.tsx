/*
 * Drives the strip with made-up pointer and key events to show that Ctrl+Z in the middle of a drag
 * or a trim cancels only that gesture. The wrapper around the strip stands in for the studio's
 * undo and counts key presses whose default was not prevented. Each case pulls twice: once given
 * up by the key, once carried through.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { StudioFilmstrip } from './filmstrip.tsx';
import { createStudioClock } from './studio-clock.ts';

test.each([
  ['dragged', '[data-scene="a"]', 400],
  ['made longer', '[data-scene="a"] .vs-grip', 120],
])('Ctrl+Z while a scene is being %s gives that up, and is no undo of anything else', async (_, place, by) => {
  // No real pointer is down.
  const capture = vi.spyOn(Element.prototype, 'setPointerCapture').mockImplementation(() => {});
  onTestFinished(() => capture.mockRestore());
  const [onMove, onHold, undo] = [vi.fn(async () => {}), vi.fn(async () => {}), vi.fn()];
  // Three scenes of four seconds each, one after the other.
  const plan = ['a', 'b', 'c'].map((id, at) => ({ id, start: at * 4, dur: 4, lead: 0, speech: 3 }));
  const { container } = await render(
    <div style={{ width: 600 }} role="presentation" onKeyDown={(event) => !event.defaultPrevented && undo()}>
      <StudioFilmstrip
        t={String}
        plan={plan}
        scenes={plan.map(({ id }) => ({ id, name: id }))}
        stills={new Map()}
        chosen="a"
        landed={null}
        clock={createStudioClock()}
        onSelect={() => {}}
        onMove={onMove}
        onMoveBy={() => {}}
        onRemove={() => {}}
        onHold={onHold}
      />
    </div>,
  );
  const held = container.querySelector(place)!;
  const point = async (type: string, clientX: number) => {
    held.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true }));
    // Waits a frame so that React has rendered the state of this event before the next one reads
    // it.
    await new Promise(requestAnimationFrame);
  };
  const undoIt = async () => {
    const press = { key: 'z', ctrlKey: true, bubbles: true, cancelable: true };
    held.dispatchEvent(new KeyboardEvent('keydown', press));
    await new Promise(requestAnimationFrame);
  };
  const pull = async () => {
    await point('pointerdown', 10);
    await point('pointermove', 10 + by);
  };
  const changes = () => onMove.mock.calls.length + onHold.mock.calls.length;
  await pull();
  await undoIt();
  // The release comes after the cancel and must find nothing left to finish.
  await point('pointerup', 10 + by);
  expect([changes(), undo.mock.calls.length]).toEqual([0, 0]);
  await pull();
  await point('pointerup', 10 + by);
  // The same pull, let go normally, makes exactly one change, so the zero above was not a pull too
  // short to count.
  expect(changes()).toBe(1);
  // With nothing held any more, the key passes through to the wrapper.
  await undoIt();
  expect(undo).toHaveBeenCalledOnce();
});
