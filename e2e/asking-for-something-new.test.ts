// An empty workspace asks what to make. What is typed there outlives a reload, and the page follows from one press.
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { AFTER_HANDING_OVER, makes } from './scripted-chat.ts';

/**
 * The temporary folder holds what the program on this computer is given in place of a real model.
 * The service needs nothing from it.
 */
let folder: string;
let program: Program;
let service: SampleService;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  // Four letters are enough for a model file, because the engine named below is a test engine and
  // the answers come from a script.
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  // Each entry joins a piece of text to the answer given for it. They carry one document through
  // its steps: the chat's answer asks for a document called Fair, the next gives an outline with
  // the section Stalls, and the last writes the paragraph that the test waits for. A changed
  // prompt that lost one of these texts would leave its step without an answer.
  writeFileSync(
    join(folder, 'answers.json'),
    JSON.stringify([
      AFTER_HANDING_OVER,
      { in: 'You are Vyr', answer: makes({ type: 'doc', title: 'Fair', request: 'A plan for our fair' }) },
      {
        in: 'the language that the request is written in',
        answer:
          '{"lang":"en","title":"Fair","subtitle":"","kicker":"","sections":[{"title":"Stalls","holds":"who sells what"}]}',
      },
      { in: 'one section at a time', answer: '{"blocks":[{"type":"p","text":"Two rows of tables."}]}' },
    ]),
  );
  // Both start side by side, but after the two files are written, since the program is handed
  // their paths.
  [program, service] = await Promise.all([
    startProgram('', {
      LX_DEVICE_ENGINE: fileURLToPath(
        new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url),
      ),
      LX_DEVICE_MODEL: join(folder, 'model.gguf'),
      LX_SCRIPTED_ANSWERS: join(folder, 'answers.json'),
    }),
    startSampleService({ aiPace: async () => {} }),
  ]);
}, 60_000);
afterAll(async () => {
  // The program ends before the folder is removed, because its model and its answers lie there.
  await Promise.all([program?.end(), service?.end()]);
  rmSync(folder, { recursive: true, force: true });
});

test('on this computer the chat takes a request, and it becomes a document', async () => {
  const page = await program.open();
  const field = page.getByRole('textbox', { name: 'Say what you want' });
  await field.fill('A plan for our fair');
  await page.reload();
  // Polled, since the field can be there before its words are back.
  await expect.poll(() => field.inputValue()).toBe('A plan for our fair');
  await page.getByTestId('request-send').click();
  const frame = await documentFrame(page);
  await frame.getByText('Two rows of tables.').waitFor();
  // The title in the scripted answer, Fair, is the name of the folder.
  const file = join(program.workspace, 'Fair', 'index.html');
  expect(existsSync(file)).toBe(true);

  // Whoever goes back right after the last word sees it in the picture there.
  await frame.getByText('Two rows of tables.').click();
  await page.keyboard.type('Long');
  await page.getByText('Back to the chat').click();
  const picture = page.getByTestId('chat-card').locator('img');
  // The file is waited for first. The letters were typed just before leaving, so they may still be
  // on their way to the disk.
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('Long');
  // The picture's address carries the time of the file's last change in whole milliseconds: a time
  // of 1500.7 gives v=1500. The time is read again at each try, so a later save moves the goal
  // along and an old picture can't pass.
  await expect.poll(() => picture.getAttribute('src')).toContain(`v=${Math.floor(statSync(file).mtimeMs)}`);
});

test('at the service the first row of the New menu leads there, and a kind gives the field its first words', async () => {
  const page = await service.open('ada', '/app/harbour');
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByText('With Vyr', { exact: false }).first().click();
  await page.getByTestId('home-also-presentation').click();
  const field = page.getByRole('textbox', { name: 'Say what you want' });
  // The words end in a space, and the field has the keyboard with the cursor behind them. Typing
  // 'gulls' therefore completes the sentence without a click.
  await expect.poll(() => field.inputValue()).toBe('A presentation about ');
  await page.getByTestId('kind-tag-presentation').waitFor();
  await page.keyboard.type('gulls');
  await page.keyboard.press('Control+Enter');
  await page.getByTestId('scope-question').getByRole('button', { name: 'Continue' }).click();
  await page.getByTestId('gen-stream-dock').waitFor();
});

test('at the service something to listen to is recorded, and the field is empty for the next request', async () => {
  const page = await service.open('ada', '/app/ada/?view=create');
  // The last kind that the service tells of: the row stands still from here on.
  await page.getByTestId('home-also-infographic').waitFor();
  await page.getByTestId('home-also-audio').click();
  const field = page.getByRole('textbox', { name: 'Say what you want' });
  await expect.poll(() => field.inputValue()).toBe('A short recording that explains ');
  await page.keyboard.type('the tides');
  await page.keyboard.press('Control+Enter');
  await page.getByTestId('audio-make').click();
  await page.getByTestId('audio-project').getByText('Show the file').waitFor();
  // The name of the recording is left open; that a file ending in .mp3 lies in Ada's workspace is
  // enough.
  expect(readdirSync(service.fileOf('ada'))).toContainEqual(expect.stringMatching(/\.mp3$/));
  await page.keyboard.press('Escape');
  // Closing the recording must not bring the old request back into the field.
  await expect.poll(() => field.inputValue()).toBe('');
});

test('a link fills the field and sends nothing', async () => {
  const page = await service.open('ada', '/app/?p_id=fair&p_enc=d2l0aCBwcmljZXM');
  const field = page.getByRole('textbox', { name: 'Say what you want' });
  // The words kept under p_id come first, then an empty line, then the addition from the link. The
  // s flag lets the dot run across line breaks.
  await expect.poll(() => field.inputValue()).toMatch(/^A page for our neighbourhood fair.*\n\nwith prices$/s);
  // With the words in the field, the address lets go of them.
  expect(page.url()).not.toContain('p_enc');
});

test('a workflow is answered to its end, though the window is loaded anew and the network is cut', async () => {
  const page = await service.open('ada', '/app/harbour?workflow=stalls-ada');
  const panel = page.getByTestId('workflow-panel');
  await panel.getByRole('textbox').fill('Stalls by the sea');
  // Nothing has been sent yet, so the words that come back are a draft.
  await page.reload();
  await expect.poll(() => panel.getByRole('textbox').inputValue()).toBe('Stalls by the sea');
  // The first Send has to fail. The panel says that the answer is still here, and the second Send
  // goes out without typing it again.
  await page.context().setOffline(true);
  await panel.getByRole('button', { name: 'Send' }).click();
  await panel.getByText('It is still here').waitFor();
  await page.context().setOffline(false);
  await panel.getByRole('button', { name: 'Send' }).click();
  await panel.getByRole('button', { name: 'Yes, either day' }).click();
  await panel.getByLabel('Address for questions').fill('fair@example.org');
  await page.keyboard.press('Enter');
  await panel.getByRole('button', { name: 'Look at the templates' }).click();
  // The gallery is looked at and closed without a choice, so the workflow stays at this step and
  // offers to continue anyway.
  await page.getByTestId('template-gallery').getByRole('button', { name: 'Close' }).click();
  await panel.getByRole('button', { name: 'Continue anyway' }).click();
  // The name typed at the very start turns up at the end: it came through the reload, the failed
  // Send and the steps between.
  await panel.getByText('“Stalls by the sea” is open for bookings.').waitFor();
  expect(page.url()).not.toContain('workflow');
});

test('the link of a feed’s site leads to a copy of it in the workspace that one says', async () => {
  // The link names a site but no workspace, so the question of where to put it comes first.
  const page = await service.open('ada', '/app?onboarding=clone-site&site=lantern-night');
  await page.getByTestId('workspace-question').getByText('Harbour Studio').click();
  await page.getByRole('button', { name: 'Put it here' }).click();
  await page.getByTestId('ai-folder-panel').getByText('The pages in Lantern night').waitFor();
  // The copy is a real file in the workspace that was chosen.
  expect(existsSync(service.fileOf('harbour/Lantern night/index.html'))).toBe(true);
});
