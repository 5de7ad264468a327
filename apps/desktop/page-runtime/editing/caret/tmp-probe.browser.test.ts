import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openPage } from '../written-page.ts';
test('x', async () => {
  const out: string[] = [];
  for (const inner of ['<p>one ^two</p>', '<p>one&nbsp;^two</p>', '<p>one&nbsp;&nbsp;^two</p>','<p>one <b>two </b>^three</p>', '<ul><li>one ^two</li></ul>']) {
    const page = openPage(inner);
    await userEvent.keyboard('{Enter}');
    out.push(page.shown());
  }
  expect(out).toEqual([]);
});
