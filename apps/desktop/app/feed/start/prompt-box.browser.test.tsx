/*
 * Runs the prompt box in a browser while its examples type themselves. It catches the placeholder
 * in the middle of a phrase, focuses the field, and expects a whole example there, which Tab then
 * turns into the value.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { kindExamples } from '../../create/doors/kind-examples.ts';
import type { PublicAvailability } from '../public-flags.ts';
import { PromptBox } from './prompt-box.tsx';

// The box starts with the words kept in sessionStorage, and any text in the field would hold the
// examples.
beforeEach(() => sessionStorage.clear());

test('whoever looks at the field reads a whole example, which Tab takes; the other examples step back', async () => {
  await render(<PromptBox flags={{ motionExplainers: true } as PublicAvailability} />);
  const field = page.getByTestId('feed-prompt');
  const element = field.element() as HTMLTextAreaElement;
  const examples = kindExamples(null, t);
  await expect.poll(() => examples.includes(element.placeholder)).toBe(true);
  // Somewhere in the middle of a phrase.
  await expect
    .poll(() => examples.includes(element.placeholder), { timeout: 60_000, interval: 20 })
    .toBe(false);
  await userEvent.click(field);
  const shown = element.placeholder;
  expect(examples).toContain(shown);
  await userEvent.keyboard('{Tab}');
  await expect.element(field).toHaveValue(shown);
  // It is the accepted text that quiets the line above, not the focus.
  expect(document.querySelector('.fp-asks')).toHaveAttribute('data-quiet');
});
