/*
 * Drives the first run in a real browser, from the sheet's opening to the search it leads to. The
 * tests render `Screen`, whose parts share one scripted host, then click or type and check the
 * page. What the run remembers goes through a stubbed `window.teammateW3` into `kept`, and what
 * was done with folders is listed in `mine.done`. Both outlive an unmount, so a second render
 * within a test acts as the next opening. `beforeEach` must empty `kept` and the session storage,
 * or one test would decide where the next begins.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { InWindowSummon } from '../../summon/opening/in-window-summon.tsx';
import { useInWindowSummon } from '../../summon/opening/use-in-window-summon.ts';
import { scriptedMine } from '../../summon/scripted/scripted-mine.ts';
import { W3Slot } from '../../thread/extensions/layers.tsx';
import { registerExtension } from '../../thread/extensions/registry.ts';
import { ScriptedThread } from '../../thread/scripted/scripted-thread.tsx';
import { FinishSetup } from '../setup/finish-setup.tsx';
import { OnboardLayer } from './onboard-layer.tsx';
import { NOTICED_MS } from './onboarding-sheet.tsx';

let kept: object;
const alone: Partial<TeammateHost> = {
  caps: { shareFolders: true, searchesHere: true, savesToDisk: true, startAtLogin: false },
  me: async () => null,
  workspaces: async () => [{ id: 'local', name: '', kind: 'PERSONAL', enabled: true }],
  people: async () => [],
};

beforeEach(() => {
  kept = {};
  // A run that was put off leaves its mark here, and with that mark the sheet would stay away in
  // the next test.
  sessionStorage.clear();
  window.teammateW3 = {
    async invoke(channel, given) {
      // The merge is shallow and drops no key: a field missing from a later write stays in `kept`.
      // A test about forgetting has to look at the calls instead. `Object` turns an absent
      // argument into an empty object.
      if (channel === 'w3:onboard:remember') kept = { ...kept, ...Object(given) };
      return kept;
    },
    // Subscribing hands back a function, so that a caller can unsubscribe when it unmounts.
    on: () => () => {},
  };
});
afterEach(() => {
  delete window.teammateW3;
});

/** The screen of somebody whose computer has no service. */
function Screen({ mine }: { mine: ReturnType<typeof scriptedMine> }) {
  return (
    <ScriptedThread host={mine.host} thread="self">
      {(env) => (
        <>
          <W3Slot name="railFoot" env={env} />
          <OnboardLayer {...env} />
          <Panel host={mine.host} />
        </>
      )}
    </ScriptedThread>
  );
}

function Panel({ host }: { host: TeammateHost }) {
  const { open, setOpen, seed } = useInWindowSummon();
  return (
    <InWindowSummon host={host} open={open} seed={seed} onClose={() => setOpen(false)} onOpenAsk={() => {}} />
  );
}

// Registered once for the whole module, before the first render, so that the `railFoot` slot has
// the door to click.
registerExtension('onboarding', { slots: { railFoot: FinishSetup } });

/**
 * Locators look the element up each time they are used, so they can be made before anything is
 * rendered and still hold after a second render.
 */
const sheet = page.getByTestId('onboarding');
const go = page.getByTestId('onboarding-go');

test('a newcomer chooses where to look, and finds a file of their own', async () => {
  const mine = scriptedMine(undefined, alone);
  await render(<Screen mine={mine} />);
  // The folders come ticked, so this click takes Pictures out. Documents, which nobody touches
  // here, is the one that gets added.
  await page.getByRole('checkbox', { name: 'Pictures' }).click();
  await go.click();
  await expect.element(page.getByText('Your files can be found')).toBeVisible();
  expect(mine.done).toContainEqual(['add', '/home/ada/Documents']);
  expect(mine.done).not.toContainEqual(['add', '/home/ada/Pictures']);
  // The main button has the keyboard.
  await userEvent.keyboard('{Enter}');
  // Until the words of their own files are known, others stand there.
  await page.getByTestId('onboarding-try').filter({ hasText: 'Offer Harbour Studio' }).click();
  // The sheet has to be gone before the search can hold the keyboard.
  await expect.element(sheet).not.toBeInTheDocument();
  await expect.element(page.getByTestId('summon-input')).toHaveFocus();
  await expect.element(page.getByRole('option').first()).toBeVisible();
  // The flags were written at different steps, and the merge in the stub has gathered them.
  expect(kept).toMatchObject({ placesChosen: true, readySeen: true, finished: true });
});

test('put off, it comes back where it was, and only when it is wanted', async () => {
  const mine = scriptedMine(undefined, alone);
  const { unmount } = await render(<Screen mine={mine} />);
  await page.getByTestId('onboarding-skip').click();
  await expect.element(sheet).toHaveAttribute('data-step', 'ready');
  // Escape puts the run off rather than finishing it, so the door to it is still there after the
  // next render.
  await userEvent.keyboard('{Escape}');
  await expect.element(sheet).not.toBeInTheDocument();
  // React's state goes with this. The step is found again from what was remembered.
  await unmount();

  await render(<Screen mine={mine} />);
  await page.getByTestId('finish-setup').click();
  await expect.element(sheet).toHaveAttribute('data-step', 'ready');
  // `mine` served both renders, so this covers the whole time: skipping the choice adds no folder,
  // and neither does coming back.
  expect(mine.done.filter(([what]) => what === 'add')).toEqual([]);
});

test('left while the files are read, it doesn’t offer again what was left out', async () => {
  const mine = scriptedMine(undefined, alone);
  const { unmount } = await render(<Screen mine={mine} />);
  await page.getByRole('checkbox', { name: 'Pictures' }).click();
  await go.click();
  await expect.element(page.getByText('Your files can be found')).toBeVisible();
  // Nothing was put off here, only taken off the screen, so the sheet opens again by itself and
  // needs no click on the door.
  await unmount();

  await render(<Screen mine={mine} />);
  await expect.element(sheet).toHaveAttribute('data-step', 'ready');
});

test('in a browser’s tab nobody is told to pick another folder', async () => {
  const mine = scriptedMine(undefined, alone);
  const refusal = Object.assign(new Error('No window'), { code: 'NO_WINDOW' });
  // The host still claims that it can share folders, so the button is offered and the refusal
  // comes only when it is used. The error's own message, "No window", wouldn't match below: the
  // alert has to find its words from the code.
  vi.spyOn(mine.host.mine!, 'add').mockRejectedValue(refusal);
  await render(<Screen mine={mine} />);
  await sheet.getByRole('button', { name: 'Another folder…' }).click();
  await expect.element(sheet.getByRole('alert')).toMatchTextContent(/program’s own window/);
});

test('it opens over nobody who writes, and the key of the search leads past it', async () => {
  const mine = scriptedMine(undefined, alone);
  const read = vi.spyOn(window.teammateW3!, 'invoke');
  const { unmount } = await render(<input aria-label="line" defaultValue="the lease" />);
  // The line has text and the keyboard before the screen mounts, which is what keeps the sheet
  // from opening.
  await page.getByLabelText('line').click();
  const written = await render(<Screen mine={mine} />);
  // Without this wait the check for a missing sheet could pass simply because the memory hadn't
  // been read yet.
  await expect.poll(() => read.mock.calls.length).toBeGreaterThan(0);
  await expect.element(page.getByTestId('finish-setup')).toBeVisible();
  await expect.element(sheet).not.toBeInTheDocument();
  // Both go, so that no written line is left on the page when the screen comes again.
  await written.unmount();
  await unmount();

  const { unmount: end } = await render(<Screen mine={mine} />);
  await expect.element(sheet).toBeVisible();
  // Control is held for the k alone, and "lease" is typed after its release. The letters reach the
  // search only if it has taken the keyboard by then.
  await userEvent.keyboard('{Control>}k{/Control}lease');
  await expect.element(page.getByTestId('summon-input')).toHaveValue('lease');
  await expect.element(sheet).not.toBeInTheDocument();
  await end();
});

test('rules that nothing could keep are tried again with the next opening', async () => {
  const pendingRules = { topics: ['salary-hr'], words: '' };
  // Set after `beforeEach` and before the render, since the memory is read as the screen comes up.
  kept = { finished: true, rulesAnswered: true, pendingRules };
  const invoke = vi.spyOn(window.teammateW3!, 'invoke');
  await render(<Screen mine={scriptedMine(undefined, alone)} />);
  await expect
    .poll(() => invoke.mock.calls.at(-1))
    .toEqual(['w3:onboard:remember', { finished: true, rulesAnswered: true }]);
  // Exactly one call may be there. The poll above has already seen the write without
  // `pendingRules`, so they were forgotten as well as sent.
  const said = invoke.mock.calls.filter(([channel]) => channel === 'w3:rules:add');
  expect(said).toEqual([
    [
      'w3:rules:add',
      expect.objectContaining({ rules: [expect.objectContaining({ effect: 'hold', topics: ['salary-hr'] })] }),
    ],
  ]);
});

test('whoever was about to write loses no letter to it', async () => {
  const mine = scriptedMine(undefined, alone);
  // However late the first key comes here, they haven't noticed the sheet yet.
  const { setTimeout: later } = window;
  const timers = vi.spyOn(window, 'setTimeout');
  // Only the timer that ends the sheet's watch for letters is swallowed, so the watch lasts
  // however slow the machine is. Every other timer runs through the real function, taken before
  // the spy replaced it.
  timers.mockImplementation(((run: () => void, ms?: number) =>
    ms === NOTICED_MS ? 0 : later(run, ms)) as typeof setTimeout);
  // Restored even if an expectation fails, or later tests would run with the altered timer.
  onTestFinished(() => timers.mockRestore());
  await render(<input aria-label="line" />);
  await page.getByLabelText('line').click();
  await render(<Screen mine={mine} />);
  // The sheet has the keyboard now, so the letters below really are pressed over it.
  await expect.element(sheet).toHaveFocus();
  // The first "t" closes the sheet while its keydown is still being handled, and the keyboard
  // returns to the line before the browser inserts the letter. That is why the value begins with
  // "t" and not with "h".
  await userEvent.keyboard('the lease');
  await expect.element(page.getByLabelText('line')).toHaveValue('the lease');
  await expect.element(sheet).not.toBeInTheDocument();
});
