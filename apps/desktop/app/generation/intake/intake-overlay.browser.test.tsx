// The questions as a person meets them: late, none at all, broken, or with an answer missing.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import type { IntakeEvent } from '#shared/service/intake.ts';
import { IntakeOverlay, type IntakeOverlayProps } from './intake-overlay.tsx';

afterEach(() => cleanup());

const option = (label: string, recommended = false) => ({ id: label, label, recommended });
const TOPIC: IntakeEvent = {
  type: 'question',
  question: { id: 'topic', label: 'What about?', required: true, options: [option('Boats'), option('Nets')] },
};

function lines(events: readonly object[]): Response {
  const body = events.map((event) => JSON.stringify(event)).join('\n');
  return new Response(body, { headers: { 'Content-Type': 'application/x-ndjson' } });
}

async function open(...answers: (Response | Error)[]) {
  return openAs({}, ...answers);
}

async function openAs(
  more: Pick<IntakeOverlayProps, 'isQuiet' | 'confirms' | 'skips' | 'makesNew' | 'mayBuild'>,
  ...answers: (Response | Error)[]
) {
  const onBuild = vi.fn();
  const ask = async () => {
    const answer = answers.shift()!;
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const page = await render(
    <IntakeOverlay {...more} prompt="Plan it" ask={ask} onBuild={onBuild} onCancel={() => {}} />,
  );
  return { page, onBuild, press: (name: string) => page.getByRole('button', { name, exact: true }).click() };
}

test('without questions it is built at once', async () => {
  const { onBuild } = await open(Response.json({ projectName: 'Plan', questions: [] }));
  await expect
    .poll(() => onBuild.mock.calls)
    .toEqual([[expect.objectContaining({ aiPrompt: 'Plan it', folderName: 'Plan' })]]);
});

test('a change of the open page never waits for questions that don’t arrive', async () => {
  const { onBuild } = await openAs({ isQuiet: true }, new Error('offline'));
  await expect.poll(() => onBuild.mock.calls.length).toBe(1);
});

test('whoever is to be asked as little as possible answers only what nothing was proposed for', async () => {
  const options = [option('Boats', true), option('Nets')];
  const proposed = {
    type: 'question',
    question: { id: 'topic', label: 'What about?', required: true, options },
  };
  const { onBuild } = await openAs({ skips: true }, lines([proposed, { type: 'done' }]));
  await expect.poll(() => onBuild.mock.calls[0]?.[0].aiPrompt).toContain('What about? Boats');

  const widgets = [{ id: 'form', label: 'A form' }];
  const asked = await openAs({ skips: true, confirms: false }, lines([TOPIC, { type: 'done', widgets }]));
  await asked.press('Nets');
  await asked.press('Make it');
  expect(asked.onBuild.mock.calls[0]?.[0].aiPrompt).toContain('What about? Nets');
});

test('where the questions don’t arrive, there is another try, and a way without them', async () => {
  const cutOff = lines([TOPIC]);
  const { page, onBuild, press } = await open(new Error('offline'), cutOff, new Response('', { status: 500 }));
  await press('Try again');
  await expect.element(page.getByRole('heading', { name: 'The questions didn’t arrive' })).toBeVisible();
  await press('Try again');
  await press('Make it without questions');
  expect(onBuild).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ aiPrompt: 'Plan it', intake: null }),
  );
});

test('a change of what is there isn’t called something new', async () => {
  const { press, onBuild } = await openAs({ makesNew: false }, new Error('offline'));
  await press('Change it without questions');
  expect(onBuild).toHaveBeenCalledOnce();
});

test('a missing answer is asked for, and a line of the summary can be opened again', async () => {
  const widgets = [{ id: 'form', label: 'A form' }];
  const { page, onBuild, press } = await open(lines([TOPIC, { type: 'done', widgets }]));
  await press('Continue');
  await expect.element(page.getByRole('alert')).toBeVisible();
  await press('Something else');
  await userEvent.fill(page.getByRole('textbox', { name: 'What about?' }), 'Buoys');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await press('Continue');
  await page.getByRole('button', { name: /^What about\?.*Buoys/ }).click();
  await press('Nets');
  await press('Done');
  const name = page.getByRole('textbox', { name: 'Its name' });
  await expect.element(name).toHaveValue('Nets');
  await userEvent.fill(name, 'Our nets');
  await press('Make it');
  expect(onBuild.mock.lastCall![0]).toMatchObject({
    aiPrompt: 'Plan it\n\nBuild it with these choices:\n- What about? Nets',
    folderName: 'Our nets',
  });
});

test('what only words can answer is typed at once, and found again when it is missing', async () => {
  const question = { id: 'topic', label: 'What is it about?', required: true, options: [] };
  const { page, press } = await open(lines([{ type: 'question', question }, { type: 'done' }]));
  const field = page.getByRole('textbox', { name: 'What is it about?' });
  await expect.element(field).toHaveFocus();
  await press('Make it');
  await expect.element(field).toHaveFocus();
});

test('what was typed for the questions is there when they are asked again, until it is built', async () => {
  const question = { id: 'why', label: 'Why?', options: [] };
  const ask = () => lines([TOPIC, { type: 'question', question }, { type: 'done' }]);
  const first = await open(ask());
  await first.press('Something else');
  await userEvent.fill(first.page.getByRole('textbox', { name: 'What about?' }), 'Buoys');
  await userEvent.fill(first.page.getByRole('textbox', { name: 'Why?' }), 'They drift');
  await first.page.unmount();
  const again = await open(ask());
  await expect.element(again.page.getByRole('textbox', { name: 'What about?' })).toHaveValue('Buoys');
  await again.press('Continue');
  await again.press('Make it');
  expect(again.onBuild.mock.lastCall![0].aiPrompt).toContain('- What about? Buoys\n- Why? They drift');
  await again.page.unmount();
  const { page } = await open(ask());
  await expect.element(page.getByRole('textbox', { name: 'Why?' })).toHaveValue('');
});

test('as long as something else is at work, the answers stay where they are', async () => {
  let isBusy = true;
  const { onBuild, press } = await openAs({ mayBuild: () => !isBusy }, lines([TOPIC, { type: 'done' }]));
  await press('Boats');
  await press('Make it');
  expect(onBuild).not.toHaveBeenCalled();
  isBusy = false;
  await press('Make it');
  expect(onBuild.mock.lastCall![0].aiPrompt).toContain('What about? Boats');
});

test('a single answer isn’t shown once more', async () => {
  const { onBuild, press } = await open(lines([TOPIC, { type: 'done' }]));
  await press('Boats');
  await press('Make it');
  expect(onBuild).toHaveBeenCalledOnce();
});
