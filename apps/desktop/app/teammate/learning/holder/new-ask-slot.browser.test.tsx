/*
 * Types into the real composer, with the slot registered as an extension and a scripted host in
 * place of the server. The host's calls show whether a press opened another thread, the mocked ask
 * whether the words were sent. Both tests start in Chiara's thread, since Ben wouldn't be proposed
 * in his own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { Composer } from '../../thread/composer/composer.tsx';
import { setDraft } from '../../thread/composer/drafts.ts';
import { registerExtension } from '../../thread/extensions/registry.ts';
import { ago, CHIARA, sentAsk, sentTarget } from '../../thread/scripted/records.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../thread/scripted/scripted-thread.tsx';
import { NewAskSlot } from './new-ask-slot.tsx';

const need = page.getByTestId('teammate-need');
const proposed = page.getByTestId('likely-holder');
/**
 * Never settles, so nothing that follows an answer can happen during a test.
 */
const ask = vi.fn(() => new Promise<never>(() => {}));
let unregister: () => void;

beforeEach(() => {
  // Where other tests run beside this one, a page may be idle only every two seconds.
  vi.stubGlobal('requestIdleCallback', (run: (deadline: object) => void) =>
    setTimeout(run, 0, { didTimeout: true }),
  );
  unregister = registerExtension('learning', { slots: { newAsk: NewAskSlot } });
});
afterEach(() => {
  // Drafts are set by thread, apart from what is rendered, so words left in one could turn up in
  // the next test.
  for (const thread of ['person:ben', 'person:chiara']) setDraft(thread, '');
  unregister();
  vi.unstubAllGlobals();
});

async function show(thread: string) {
  // Two different things with two different owners: the invoice leads to Ben, and Chiara's floor
  // plan must not count for it.
  const sent = [
    sentAsk('s1', 'the invoice for February', { createdAt: ago(9000), targets: [sentTarget('t1')] }),
    sentAsk('s2', 'the floor plan', {
      targets: [sentTarget('t2', { ownerId: CHIARA.userId, ownerName: CHIARA.displayName })],
    }),
  ];
  const host = scriptedHost({ sent }, { ask });
  await render(
    <ScriptedThread host={host} thread={thread}>
      {(env) => <Composer env={env} items={[]} hasDock={false} isBlocked={false} onAsked={() => {}} />}
    </ScriptedThread>,
  );
  return host;
}

test('who has sent the like of it is proposed, and a press takes the words there', async () => {
  const host = await show('person:chiara');
  await need.fill('invoice march');
  await expect.element(proposed).toMatchTextContent(/Ask Ben Answered “the invoice for February”/);
  await userEvent.click(need);
  // The click puts the focus back into the field. Three tabs lead from there to the proposal, so
  // it is taken by keyboard alone.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Enter}');
  expect(host.calls).toContainEqual(['openThread', 'person:ben', 'invoice march']);
  await expect.element(need).toHaveValue('');
  await expect.element(proposed).not.toBeInTheDocument();
});

test('Enter asks whom the thread is of, whoever is proposed', async () => {
  const host = await show('person:chiara');
  await need.fill('invoice march');
  // Without this wait Enter could come before the proposal, and the test would show nothing about
  // ignoring it.
  await expect.element(proposed).toBeVisible();
  await userEvent.click(need);
  await userEvent.keyboard('{Enter}');
  await expect.element(proposed).not.toBeInTheDocument();
  await vi.waitFor(() => expect(JSON.stringify(ask.mock.calls)).toContain('"toUserId":"chiara"'));
  // Flattened, so that the name is found whatever arguments came with it.
  expect(host.calls.flat()).not.toContain('openThread');
});
