/*
 * Checks that SwitchRow sends quick changes one after the other and ends on the last one. The test
 * holds each answer back and releases it by hand, so it decides when a change is done.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SwitchRow } from './setting-row.tsx';

test('a switch that was turned on by mistake, and back at once, ends as it was', async () => {
  const answers: (() => void)[] = [];
  const asked: boolean[] = [];
  const onChange = (isOn: boolean) => {
    asked.push(isOn);
    return new Promise<void>((resolve) => answers.push(resolve));
  };
  const screen = await render(
    <SwitchRow title="Found by number" isOn={false} act="found" onChange={onChange} />,
  );
  const button = screen.getByTestId('found');
  await userEvent.click(button);
  // The first change is still unanswered, so this click only alters the wish, and `onChange` isn't
  // called yet.
  await userEvent.click(button);
  await expect.element(button).not.toBeChecked();
  // Releasing the first answer lets the loop see that false is wanted now, and ask for it.
  answers[0]!();
  await expect.poll(() => asked).toEqual([true, false]);
  answers[1]!();
  await userEvent.click(button);
  await expect.poll(() => asked).toEqual([true, false, true]);
});
