/*
 * Walks through the settings in a browser by keyboard, against a computer's program that is played
 * by `window.teammateW3`. Its `invoke` answers from `learned` and `searches` and replaces them as
 * verbs come in, so the next summary read shows what a press has done. The steps of the long test
 * build on each other, the place of the focus included.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import type { LearnSummary } from '#shared/teammate/learning/learned.ts';
import type { SearchLearnSummary } from '#shared/teammate/learning/search-events.ts';
import { ScriptedSettings } from '../settings/scripted/scripted-settings.tsx';
import { scriptedHost } from '../thread/scripted/scripted-host.ts';

let learned: LearnSummary;
let searches: SearchLearnSummary;
/** The computer's program refuses all but questions. */
let isRefusing: boolean;

const choice = (targetId: string, name: string) => ({
  targetId,
  name,
  scope: 'person:ben',
  at: '2026-12-20T10:00:00Z',
});

/**
 * What the summary says after a reset.
 */
const NONE: LearnSummary = {
  paused: [],
  reviews: 0,
  firstRight: { right: 0, of: 0 },
  firstRightBase: { right: 0, of: 0 },
  wrongs: 0,
  choices: [],
};

// The handler below reassigns these variables, so each test begins with fresh ones.
beforeEach(() => {
  isRefusing = false;
  learned = {
    paused: [],
    reviews: 12,
    firstRight: { right: 10, of: 12 },
    firstRightBase: { right: 6, of: 12 },
    wrongs: 2,
    choices: [choice('t2', 'Lease Harbour Street, signed.pdf'), choice('t1', 'Invoice March.pdf')],
  };
  searches = {
    labelled: 48,
    remembered: 31,
    firstRight: { right: 41, of: 48 },
    firstRightBase: { right: 29, of: 48 },
    contribute: { on: false, sentThisYear: 0, perYear: 12 },
  };
  window.teammateW3 = {
    on: () => () => {},
    async invoke(channel, argument) {
      const verb = channel.replace('w3:learn:', '');
      if (verb === 'summary') return learned;
      if (verb === 'search-summary') return searches;
      // A refusal is a truthy string, so a caller that tests for mere truthiness would take it for
      // a yes. Both summaries are answered before this line, which keeps the sheet readable while
      // changes are refused.
      if (isRefusing) return 'ok';
      // Verbs such as reset may come without an argument: Object(undefined) is an empty object,
      // and both names are then undefined.
      const { scope, targetId } = Object(argument);
      if (verb === 'reset') learned = NONE;
      if (verb === 'search-forget') searches = { ...searches, labelled: 0, remembered: 0 };
      if (verb === 'resume')
        learned = { ...learned, paused: learned.paused.filter((one) => one.scope !== scope) };
      if (verb === 'wrong') {
        const choices = learned.choices.filter((one) => one.targetId !== targetId);
        // Learning pauses once the last choice is put right. With t2 gone t1 is left and nothing
        // is paused; with t1 gone too, Ben's scope is.
        const paused = choices.length ? [] : [{ scope: 'person:ben', since: '2026-12-28T10:00:00Z' }];
        learned = { ...learned, choices, paused };
      }
      return true;
    },
  };
});
afterEach(() => {
  delete window.teammateW3;
});

const open = () => render(<ScriptedSettings host={scriptedHost()} steps={['settings:account']} />);

test('by keyboard, what was learned is looked at, put right, taken up again and forgotten', async () => {
  await open();
  const press = async (id: string): Promise<void> => {
    // Several rows share a test id, so the first is taken.
    page.getByTestId(id).first().element().focus();
    await userEvent.keyboard('{Enter}');
  };
  await press('learned');
  await expect.element(page.getByText('Lease Harbour Street, signed.pdf')).toBeVisible();
  // 10 of 12 is 83.3 and shown as 83, 6 of 12 is 50. The first ring belongs to the answers, whose
  // tiles stand before those of the searches.
  await expect.element(page.getByTestId('tl-sl-ring').first()).toHaveTextContent('83%right firstwas 50%');

  await press('learn-wrong');
  // The pressed button went with its row, and the focus passed to the next row's button. The Enter
  // that follows relies on this.
  await expect.element(page.getByRole('button', { name: 'Not right: Invoice March.pdf' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('learn-paused').getByText('Ben Okafor')).toBeVisible();
  await press('learn-resume');
  await expect.element(page.getByTestId('learn-paused')).not.toBeInTheDocument();
  // No choices are left by now, so the next button after the resumed row is the one that forgets.
  await expect.element(page.getByTestId('learn-forget')).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  isRefusing = true;
  // The question has to survive the refusal, because the same button is pressed again below.
  await press('sure');
  await expect.element(page.getByRole('alert')).toHaveTextContent('That couldn’t be saved. Try again.');
  isRefusing = false;
  await press('sure');
  await expect.element(page.getByTestId('learn-nothing')).toBeVisible();
});

test('there is no door where nothing is learned', async () => {
  delete window.teammateW3;
  await open();
  // Waiting for a row that is there shows that the page has been drawn. Without it the check for
  // absence could pass on an empty page.
  await expect.element(page.getByTestId('sign-out')).toBeVisible();
  await expect.element(page.getByTestId('learned')).not.toBeInTheDocument();
});
