/*
 * Shows HeldCard with the first ask of the full sample, first as one that the person is asked
 * about elsewhere, then as one to be answered on the card.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { translate } from '../../../core/words/translate.ts';
import { createFakeEngine } from '../sample/engine.ts';
import { HeldCard } from './held-card.tsx';

test('a held file says that it may be private before it is sent all the same', async () => {
  const client = createFakeEngine({ seed: 'full' });
  const [ask] = await client.held();
  const t = (key: string, parameters?: object) => translate('en', key, { ...parameters });
  const { rerender } = await render(<HeldCard ask={ask!} isAsked client={client} t={t} />);
  await expect.element(page.getByText('Looks private')).toBeVisible();
  const send = page.getByRole('button', { name: 'Send it this time' });
  await expect.element(send).not.toBeInTheDocument();
  // The same ask with only isAsked changed, which is what brings the buttons.
  await rerender(<HeldCard ask={ask!} isAsked={false} client={client} t={t} />);
  await send.click();
  // Polled, since the click doesn't wait for the client's answer.
  await expect.poll(async () => (await client.held())[0]!.state).toBe('sent');
});
