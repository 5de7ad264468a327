/*
 * Types into the real composer in a browser and checks what goes out, what stays in the field and
 * what comes back to it. Drafts are kept per thread and per person, outside the component, so some
 * tests change or read them directly. A refused ask returns its words to the field, or lets them
 * wait while other words stand there. Extensions can hold back a sentence or take it over before
 * it is sent.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { ApiError } from '../../../core/service/api-client.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { registerExtension } from '../extensions/registry.ts';
import { type ScriptedHost, scriptedHost } from '../scripted/scripted-host.ts';
import { ScriptedThread } from '../scripted/scripted-thread.tsx';
import { Composer } from './composer.tsx';
import { drafts, openDrafts, returnDraft, returnWaiting, setDraft } from './drafts.ts';

const need = page.getByTestId('teammate-need');

/** Refused words wait for the field, too: the next test begins as somebody else. */
afterEach(() => openDrafts(crypto.randomUUID()));

async function show({
  ask,
  thread = 'person:ben',
}: {
  ask?: TeammateHost['ask'];
  thread?: string;
} = {}): Promise<ScriptedHost> {
  // Without an `ask` of its own, a test uses the scripted one, which notes each ask in
  // `host.calls`.
  const host = scriptedHost({}, ask && { ask });
  await render(
    <ScriptedThread host={host} thread={thread}>
      {(env) => <Composer env={env} items={[]} hasDock={false} isBlocked={false} onAsked={() => {}} />}
    </ScriptedThread>,
  );
  return host;
}

/** Refuses once it is told to, so that there is time to type. */
function refusing(error: ApiError) {
  // The promise stays open until `refuse` is called, so a test can act between sending and the
  // refusal.
  const { promise, reject } = Promise.withResolvers<never>();
  return { ask: () => promise, refuse: () => reject(error) };
}

// Two ways for the field to become free: the typed words are sent, or an extension takes them and
// nothing is sent.
test.each([
  ['has gone out', 'another thing'],
  ['was taken as a rule', 'from now on, Ben may have it'],
])('a refused ask returns to the field; if something else was typed since, once that %s', async (_, typed) => {
  const takesRules = { interceptAsk: ({ text }: { text: string }) => text.startsWith('from now on') };
  // Registering returns the function that undoes it, so the extension doesn't reach into the next
  // test.
  onTestFinished(registerExtension('rules', takesRules));
  const { ask, refuse } = refusing(new ApiError(429, 'Too many'));
  await show({ ask });
  await need.fill('the lease');
  await userEvent.keyboard('{Enter}');
  // The field empties on sending, before the host has answered; this is what makes room for other
  // words.
  await expect.element(need).toHaveValue('');
  await need.fill(typed);
  refuse();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/a lot of requests/);
  // The refusal has been shown by now, yet it must not overwrite what was typed in the meantime.
  await expect.element(need).toHaveValue(typed);
  await userEvent.keyboard('{Enter}');
  // Only now that the typed words have left does "the lease" come back.
  await expect.element(need).toHaveValue('the lease');
});

test('what was refused after somebody else has signed in doesn’t stand in their field', async () => {
  const { ask, refuse } = refusing(new ApiError(429, 'Too many'));
  const asked = vi.fn(ask);
  await show({ ask: asked });
  await need.fill('the lease');
  await userEvent.keyboard('{Enter}');
  // The ask must have left under the first person before the drafts are opened for the next one.
  await expect.poll(() => asked.mock.calls.length).toBe(1);
  openDrafts(crypto.randomUUID());
  refuse();
  // Awaited first, so that the refusal has been handled by the time the field is checked. An empty
  // field before that would prove nothing.
  await expect.element(page.getByRole('alert')).toMatchTextContent(/a lot of requests/);
  await expect.element(need).toHaveValue('');
});

test('after the button was pressed, what is typed next stands in the line', async () => {
  await show();
  await need.fill('the lease');
  await page.getByRole('button', { name: 'Ask', exact: true }).click();
  await expect.element(need).toHaveValue('');
  // Goes to whatever has the focus, unlike `fill`, so this passes only if the focus went from the
  // button back to the field.
  await userEvent.keyboard('you');
  await expect.element(need).toHaveValue('you');
});

test('refused words that wait for the field outlive a reload, too', () => {
  // Opening somebody else's drafts and then Ada's again stands in for a reload: her drafts have to
  // be brought back from where they were kept.
  const reload = (): void => ['somebody else', 'ada'].forEach(openDrafts);
  const typed = () => drafts.get()['person:ben'];
  reload();
  setDraft('person:ben', 'another thing');
  // The field is taken, so both wait, in the order in which they were returned.
  for (const text of ['the lease', 'the plan']) returnDraft('person:ben', text);
  reload();
  expect(typed()).toBe('another thing');
  // Puts the first waiting words in the field, in place of "another thing", as happens once those
  // have been sent.
  returnWaiting('person:ben');
  expect(typed()).toBe('the lease');
  // With the field empty, reopening the drafts is enough to bring up the next words, "the plan";
  // "the lease" has had its turn.
  setDraft('person:ben', '');
  reload();
  expect(typed()).toBe('the plan');
});

test.each([
  ['NoComputers', /None of your computers/],
  ['DeviceNotConfirmed', /confirm this device/],
])('who asks their own computers is told what is missing: %s', async (error, words) => {
  const host = await show({
    thread: 'self',
    // The status is the same in both cases; only the `error` in the body tells them apart.
    ask: () => Promise.reject(new ApiError(409, 'No', { error })),
  });
  await need.fill('the lease');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toMatchTextContent(words);
  await expect.element(need).toHaveValue('the lease');
  // Only an unconfirmed device comes with a link to the devices.
  if (error !== 'DeviceNotConfirmed') return;
  await page.getByText('Show my devices').click();
  // The refused ask isn't in the list, as the test's own `ask` replaced the one that takes notes.
  expect(host.calls).toEqual([['openYou', 'devices']]);
});

test('a sentence that reads like a rule goes out only when it is sent again; one that was taken as a rule never does', async () => {
  onTestFinished(
    registerExtension('rules', {
      // `readsAsRule` only holds a sentence back until it is sent a second time, while
      // `interceptAsk` takes it for good.
      readsAsRule: (words) => words.startsWith('always'),
      interceptAsk: ({ text }) => text.startsWith('from now on'),
    }),
  );
  const host = await show();
  await need.fill('always send me the lease');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('status')).toMatchTextContent(/like a rule/);
  await expect.element(need).toHaveValue('always send me the lease');
  // The first Enter has sent nothing; the words are still there for the person to change or
  // confirm.
  expect(host.calls).toEqual([]);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => host.calls).toEqual([['ask', 'person', 'ben', 'always send me the lease']]);
  await need.fill('from now on, Ben may have it');
  await userEvent.keyboard('{Enter}');
  await expect.element(need).toHaveValue('');
  // Still the one ask from before: the field emptied, but the rule didn't go out.
  expect(host.calls).toHaveLength(1);
});

test('several documents go in one ask, and what is left unsent stays', async () => {
  const host = await show();
  await need.fill('passport');
  await page.getByRole('button', { name: 'Ask for several documents' }).click();
  await userEvent.keyboard('{Enter}the lease');
  // The list is kept as a single draft, with its lines joined by " • ".
  expect(drafts.get()['person:ben']).toBe('passport • the lease');
  // Frame callbacks don't run during these keys. The "s" right after Escape therefore reaches the
  // field only if the focus moves at once, not in a later frame.
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  await userEvent.keyboard('{Escape}s');
  frames.mockRestore();
  // The letter lands at the end, so the caret has to stand behind the restored words.
  await expect.element(need).toHaveValue('passport • the leases');
  await page.getByRole('button', { name: 'Ask for several documents' }).click();
  await page.getByRole('textbox').fill('passport\nthe lease\npayslip');
  await page.getByRole('button', { name: 'Ask for 3' }).click();
  // Three lines, one ask: the host gets a single text, not three calls.
  await expect.poll(() => host.calls).toEqual([['ask', 'person', 'ben', 'passport • the lease • payslip']]);
  await expect.element(need).toHaveValue('');
  await expect.element(need).toHaveFocus();
});

test('a first ask may begin with a folder that is shared, and one undo gives back what stood there', async () => {
  await show();
  await need.fill('something that I had typed');
  await page.getByRole('button', { name: 'Something from Contracts' }).click();
  await expect.element(need).toHaveValue('the newest file from Contracts');
  await expect.element(need).toHaveFocus();
  // One undo must bring back the whole earlier sentence, so putting in the suggestion has to count
  // as a single step of editing.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(need).toHaveValue('something that I had typed');
});
