/*
 * Renders a scrolling list in a real browser and checks where useFollowEnd leaves the view. Talk
 * stacks fixed heights around one said paragraph and hands the hook's follow function out through
 * a module variable. The test calls follow, lets the answer grow, then scrolls to the end and lets
 * it grow again.
 */
import { useRef } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useFollowEnd } from './follow-end.ts';

const HEIGHT = 400;
let follow: (said: Element) => void;

function Talk({ answer, below }: { answer: number; below: number }) {
  const scroller = useRef<HTMLDivElement>(null);
  follow = useFollowEnd(scroller, 'a').follow;
  return (
    <div ref={scroller} data-testid="list" style={{ height: HEIGHT, overflow: 'auto' }}>
      <div>
        <div style={{ height: 1000 }} />
        <p data-testid="said" style={{ height: 20, margin: 0 }} />
        <div style={{ height: answer }} />
        <div style={{ height: below }} />
      </div>
    </div>
  );
}

/** Sizes and scrolling are told of with each frame; what was changed then is there with the next one. */
async function drawn(): Promise<void> {
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
}

// With 300 below, the end lies at scroll position 920 (1320 minus 400), which puts the paragraph
// at 1000 minus 920, or 80; it can't rise to 16 because the list scrolls no further. With 60
// below, less than half the window, the view keeps to the end, so null stands for no fixed place.
test.each([
  ['fills the window', 900, 16],
  ['leaves little room for the answer', 300, 80],
  ['is small', 60, null],
])(
  'whoever says something while what is made below %s sees it, and the answer as it comes',
  async (_, below, top) => {
    const screen = await render(<Talk answer={0} below={below} />);
    const [list, said] = [screen.getByTestId('list').element(), screen.getByTestId('said').element()];
    follow(said);
    await drawn();
    const place = () => said.getBoundingClientRect().top - list.getBoundingClientRect().top;
    if (top !== null) expect(place()).toBe(top);
    await screen.rerender(<Talk answer={600} below={below} />);
    await drawn();
    const toEnd = list.scrollHeight - list.clientHeight - list.scrollTop;
    if (top === null) expect(toEnd).toBeLessThan(2);
    else expect(place()).toBe(top);
    // Back at the end, it follows again.
    list.scrollTop = list.scrollHeight;
    await drawn();
    await screen.rerender(<Talk answer={800} below={below} />);
    await expect.poll(() => list.scrollHeight - list.clientHeight - list.scrollTop).toBeLessThan(2);
  },
);
