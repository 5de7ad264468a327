// Pictures that are told apart by a question, by key alone.
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { sampleRow } from '../scripted/sample-rows.ts';
import { scriptedMine } from '../scripted/scripted-mine.ts';

// Focus and Enter do everything here, without a click, so the test also guards where the focus
// goes after each step.
test('an answer narrows the pictures, and the one that is picked opens with Enter', async () => {
  const tags = ['beach', 'beach', 'city', 'city', 'dog', 'beach'];
  const rows = tags.map((tag, at) => sampleRow(`IMG_200${at}.jpg`, 'Rome', { look: { tags: [tag] } }));
  const { host, done } = scriptedMine(rows);
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={host} open onClose={() => {}} />
    </div>,
  );
  await userEvent.keyboard('rome');
  const city = page.getByRole('button', { name: 'In a city' });
  await expect.element(city).toBeInTheDocument();
  const help = page.getByTestId('find-help');
  // Results of the last letters may still come, and ask anew.
  await expect
    .poll(async () => {
      // Looked up anew on every try, because the button goes once its answer is taken. Enter is
      // pressed only while it is there, so a late try can't hit something else.
      const question = city.query() as HTMLElement | null;
      question?.focus();
      if (question) await userEvent.keyboard('{Enter}');
      return help.element().textContent;
    })
    .toContain('2 files fit');
  // The button that had the focus is gone by now; the focus must have stayed within the help, or
  // the keyboard would be lost.
  expect(help.element().contains(document.activeElement)).toBe(true);
  (help.getByRole('button', { name: /IMG_2003/ }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('summon-input')).toHaveFocus();
  // Picking tells the verdict and doesn't open the file yet. That takes the second Enter, from the
  // input.
  expect(done.at(-1)).toEqual(['verdict', 'rome', rows[3]!.ref, 'yes']);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => done.at(-1)).toEqual(['view', rows[3]!.ref]);
});
