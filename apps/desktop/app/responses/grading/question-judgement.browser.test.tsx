/*
 * Renders the marking of one answer in a real browser and plays the service with a stubbed fetch
 * that gives prepared replies in order. The tests press the buttons as a teacher would, then
 * compare the messages on the screen, the requests that were sent and the calls of onSaved. They
 * share the same ids and therefore the same draft key, and drafts outlive an unmount. A test that
 * left a draft unsaved would hand its marks and note to the next one.
 */
import axe from 'axe-core';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { endMovement } from '../../../../../scripts/end-movement.ts';
import '../../core/kit/look.css';
import { QuestionJudgement } from './question-judgement.tsx';

afterEach(async () => {
  vi.unstubAllGlobals();
  await cleanup();
});

/**
 * The panel's 3 for the idea isn't one of its levels, so taking over the panel's points fills the
 * style only. That is why the tests pick the 4 by hand before they save.
 */
const CRITERIA = [
  { name: 'idea', criterion: 'Has an idea', of: 4, earned: 3, levels: [0, 2, 4] },
  { name: 'style', of: 2, earned: 1 },
];
const seat = (idea: number, style: number) => ({
  dims: [
    { name: 'idea', earned: idea },
    { name: 'style', earned: style },
  ],
});

/**
 * Each request uses up one reply, so the list must be as long as the number of requests expected;
 * one more would make the stubbed fetch throw. An empty list suits a mount that sends nothing.
 */
async function shown(answers: [status: number, body: string][]) {
  const sent: [path: string, body: unknown][] = [];
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    // Noted before the reply is chosen, so requests that fail are in the list too. The cast relies
    // on the body being sent as a Blob.
    sent.push([address, JSON.parse(await (body as Blob).text())]);
    const [status, text] = answers.shift()!;
    return new Response(text, { status });
  });
  const onSaved = vi.fn();
  await render(
    <QuestionJudgement
      question={{ questionId: 'q4', answer: '<img src=x onerror=alert(1)>' }}
      criteria={CRITERIA}
      seats={[seat(3, 1), seat(4, 1)]}
      attemptId={'a1'}
      rowId={'r1'}
      submitter={null}
      actionsBase={'/pages/p/responses'}
      canGrade={true}
      onSaved={onSaved}
    />,
  );
  return { sent, onSaved };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

// The first save gets a 500 and the second a 200. Nothing is picked again in between, so the
// second press works only if the marks have stayed.
test('a grade that can’t be saved keeps its marks for another try', async () => {
  const { sent, onSaved } = await shown([
    [500, ''],
    [200, ''],
  ]);
  // The answer looks like markup and must appear as its literal text.
  await expect.element(page.getByText('<img src=x onerror=alert(1)>')).toBeVisible();
  await expect.element(button('Save my grade')).toBeDisabled();
  await button('Take over the panel’s points').click();
  // Three points may not be given for the idea.
  await expect.element(button('Save my grade')).toBeDisabled();
  await page
    .getByRole('group', { name: 'My points for Has an idea' })
    .getByRole('button', { name: '4' })
    .click();
  await button('Save my grade').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Could not save your grade. Nothing was changed.');
  expect(onSaved).not.toHaveBeenCalled();
  await button('Save my grade').click();
  // Polled, because the save is still running when the click returns.
  await expect.poll(() => onSaved.mock.calls.length).toBe(1);
  const dims = [
    { name: 'idea', earned: 4 },
    { name: 'style', earned: 1 },
  ];
  // Expected twice, unchanged: a failed save leaves "was" at null, since nothing new was learnt of
  // an earlier grade.
  const grade = { attemptId: 'a1', rowId: 'r1', questionId: 'q4', submitter: null, dims, note: '', was: null };
  expect(sent).toEqual([
    ['/api/v1/pages/p/responses/grade', grade],
    ['/api/v1/pages/p/responses/grade', grade],
  ]);
  endMovement();
  expect((await axe.run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations).toEqual([]);
});

// A reply of 200 counts as queued even when its body can't be parsed, while a readable outcome
// gets its own text.
test('what the service says of another grading is told, also when it says nothing readable', async () => {
  const { onSaved } = await shown([
    [200, '<html>'],
    [200, '{"outcome":"no-row"}'],
    [503, ''],
  ]);
  const texts = [
    'Queued for grading — refresh in a moment.',
    'Nothing to grade on this answer.',
    'Could not start the re-grade.',
  ];
  // Each text is awaited before the next press, which keeps the replies and the texts in step.
  for (const text of texts) {
    await button('Ask the panel again').click();
    await expect.element(page.getByText(text)).toBeVisible();
  }
  // Three presses, but only two of them may report back to the caller.
  expect(onSaved).toHaveBeenCalledTimes(2);
});

// Three mounts in a row. The first leaves a note behind, the second finds it and saves it, and the
// third must start empty because the saved draft has been removed.
test('a note that isn’t saved yet is there again when the teacher comes back, and a saved one waits no longer', async () => {
  // A locator looks for its element anew at each use, so this one serves all three mounts.
  const note = page.getByRole('textbox');
  await shown([]);
  await note.fill('Look at the second line');
  await cleanup();
  await shown([[200, '']]);
  await expect.element(note).toHaveValue('Look at the second line');
  await button('Take over the panel’s points').click();
  await page
    .getByRole('group', { name: 'My points for Has an idea' })
    .getByRole('button', { name: '4' })
    .click();
  await button('Save my grade').click();
  await expect.element(page.getByText('Saved. Your grade is the one that counts.')).toBeVisible();
  await cleanup();
  await shown([]);
  await expect.element(note).toHaveValue('');
});

// The reply 409 carries the other grade. It is shown, and the next press sends it back as "was",
// which tells the service what the teacher has seen.
test('a grade that somebody else has given meanwhile is told, and replaced only by another press', async () => {
  const others = { dims: [{ name: 'idea', earned: 2 }], note: 'Ask her about the tides' };
  const { sent, onSaved } = await shown([
    [409, JSON.stringify({ teacher: others })],
    [200, ''],
  ]);
  await button('Take over the panel’s points').click();
  await page
    .getByRole('group', { name: 'My points for Has an idea' })
    .getByRole('button', { name: '4' })
    .click();
  await button('Save my grade').click();
  // 2 of 6: the other grade gave 2 points, and the two criteria are worth 4 and 2.
  const told = 'This answer has been graded meanwhile: 2/6. Save again to put your grade in its place.';
  await expect.element(page.getByRole('alert')).toHaveTextContent(told);
  await expect.element(page.getByText(others.note)).toBeVisible();
  expect(onSaved).not.toHaveBeenCalled();
  await button('Save my grade').click();
  await expect.poll(() => onSaved.mock.calls.length).toBe(1);
  expect(sent.map(([, body]) => (body as { was: unknown }).was)).toEqual([null, others]);
});
