/*
 * Taps on the drawing layer in a real browser, after choosing tools and widths from the bar, and
 * checks how wide the resulting strokes are. `Shown` owns the ink as the layer requires and copies
 * each change to `drawn`, where the test reads it.
 */
import { type ReactNode, useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { I18nProvider } from '../../core/words/provider.tsx';
import { DrawnOver } from './drawn-over.tsx';
import type { Ink } from './ink.ts';

let drawn: Ink = [];

function Shown(): ReactNode {
  const [ink, setInk] = useState<Ink>([]);
  return (
    <DrawnOver
      ink={ink}
      onInkChange={(next) => {
        drawn = next;
        setInk(next);
      }}
    />
  );
}

test('lines are as wide as the person has chosen, and a highlighter’s are wider than a pen’s', async () => {
  // A phone has no room for them.
  await page.viewport(800, 400);
  const screen = await render(
    <I18nProvider>
      <div style={{ position: 'relative', width: 700, height: 300 }}>
        <Shown />
      </div>
    </I18nProvider>,
  );
  const canvas = screen.container.querySelector('canvas')!;
  // Each group of buttons ends in one tap. "Thick" outlasts the change to the highlighter, so the
  // third stroke is 40 wide, not 24.
  for (const names of [['Pen'], ['Thick'], ['Highlighter'], ['Thin']]) {
    for (const name of names) await screen.getByRole('button', { name, exact: true }).click();
    await userEvent.click(canvas, { position: { x: 200, y: 100 } });
  }
  expect(drawn.map(({ width }) => width)).toEqual([4, 9, 40, 14]);
});
