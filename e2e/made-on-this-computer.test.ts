// Without an account, with a model of their own, a person asks in the chat for a document, a deck, a form and a web page, and gets
// each. A scripted engine stands in for the model.
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { choose, deviceReady, documentFrame, keepDevice, type Program, startProgram } from './program.ts';
import { AFTER_HANDING_OVER, makes } from './scripted-chat.ts';

/**
 * Both the document and the deck are made from this plan. Its two sections are the "of 2" in the
 * progress, and "The log" is the title waited for there.
 */
const PLAN = {
  lang: 'en',
  title: 'Keeping the light',
  subtitle: 'For new keepers',
  kicker: 'Evening talk',
  sections: [
    { title: 'The lamp', holds: 'lighting and cleaning' },
    { title: 'The log', holds: 'what is written down' },
  ],
};
/**
 * There is one entry for each section of the plan, in the same order, and a closing slide besides.
 */
const SLIDES = {
  slides: [
    { texts: ['The lamp is lit at dusk, never later', 'A dirty lens costs half the light'] },
    { texts: ['Every two hours: a round', 'What is odd goes into the log'] },
  ],
  closing: { title: 'Keep the light on', text: 'Whoever sails past counts on you.' },
};
/**
 * Each section gets these same blocks, so the words appear twice in the document and the test asks
 * for the first.
 */
const BLOCKS = [
  { type: 'p', text: 'The lamp is lit when the sun touches the water.' },
  { type: 'ol', items: ['Wipe the lens.', 'Fill the lamp.'] },
];
/**
 * The empty base of the answers about pages that people fill in: a form, a quiz and a plain page
 * are each spread over it, so that every answer has all the keys and differs in what matters.
 */
const NOTHING = { title: '', intro: '', questions: [], fields: [], submit: '' };
const FORM = {
  ...NOTHING,
  kind: 'form',
  title: 'Harbour festival',
  intro: 'Tell us that you are coming.',
  fields: [
    { label: 'Name', type: 'text', options: [], required: true },
    { label: 'Day', type: 'choice', options: ['Saturday', 'Sunday'], required: true },
  ],
  submit: 'Sign up',
};
const QUIZ = {
  ...NOTHING,
  kind: 'quiz',
  title: 'Capitals',
  submit: 'Hand in',
  questions: [{ prompt: 'The capital of Norway?', choices: ['Bergen', 'Oslo'], answer: 'Oslo' }],
};
const SITE = {
  title: 'Harbour café',
  tagline: 'Coffee beside the boats.',
  sections: [
    { kind: 'text', heading: 'Come in', text: 'The door is open when the light is on.', items: [] },
    {
      kind: 'cards',
      heading: 'What there is',
      text: '',
      items: [
        { title: 'Coffee', text: 'Strong, in big cups.' },
        { title: 'Cake', text: 'Until it is gone.' },
      ],
    },
  ],
};
/**
 * The words are what the person types. The request is what is handed on, and its wording matters:
 * "a quiz about capitals" is also what a line in making listens for.
 */
function wish(words: string, type: string, title: string, request: string) {
  return { in: words, answer: makes({ type, title, request }) };
}
/** What the model makes of the person's words. */
const WISHES = [
  wish('Write about lighthouses', 'doc', 'Keeping the light', 'how to keep a lighthouse'),
  wish('Slides, please', 'presentation', 'Keeping the light', 'how to keep a lighthouse'),
  wish('Who will come', 'webpage', 'Harbour festival', 'who comes to the harbour festival'),
  wish('Test me', 'webpage', 'Capitals', 'a quiz about capitals'),
  wish('The café needs a page', 'webpage', 'Harbour café', 'a page for our café'),
  wish('Write about fish', 'doc', 'Fish', 'how to fish'),
];
const lines = (pace = 0) => [AFTER_HANDING_OVER, ...WISHES, ...making(pace)];
/**
 * The pace stands ahead of the spread line, so a line with its own msPerToken keeps it: with a
 * pace of 50 the sections still run at 40 and the rest at 50. Each answer becomes a string, as a
 * model replies with text.
 */
const making = (pace: number) =>
  [
    { in: 'the language that the request is written in', answer: PLAN },
    { in: 'You write the slides of a deck', answer: SLIDES },
    // Slow enough to be watched.
    { in: 'one section at a time', answer: { blocks: BLOCKS }, msPerToken: 40 },
    { in: 'Someone asks for a web page', answer: SITE },
    { in: 'a quiz about capitals', answer: QUIZ },
    { in: 'people fill in', answer: FORM },
    { in: 'on which people answer something', answer: { ...NOTHING, kind: 'page' } },
  ].map((line) => ({ msPerToken: pace, ...line, answer: JSON.stringify(line.answer) }));

/**
 * Set by beforeAll and shared by the tests, which run in order in one window and one folder. What
 * an earlier test made is still there for the later ones.
 */
let folder: string;
let program: Program;
let page: Page;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-model-'));
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  // The answers are written before the program starts with the path to them. The folder has to
  // exist by now, as script writes into it.
  script();
  const engine = new URL('../apps/desktop/main/device-ai/engine/test-engine.ts', import.meta.url);
  program = await startProgram('', {
    LX_DEVICE_ENGINE: fileURLToPath(engine),
    LX_DEVICE_MODEL: join(folder, 'model.gguf'),
    LX_SCRIPTED_ANSWERS: join(folder, 'answers.json'),
  });
  mkdirSync(made(''), { recursive: true });
  page = await program.open();
  // Such a script takes effect from the next loading on, so the page that is already open has to
  // be reloaded before the device is waited for.
  await page.addInitScript(keepDevice);
  await page.reload();
  await deviceReady(page);
});
afterAll(async () => {
  await program?.end();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Replaces the whole file of answers, also while the program is running. Without a pace, lines
 * falls back to 0, that is, to no delay for answers without one of their own.
 */
const script = (pace?: number) => writeFileSync(join(folder, 'answers.json'), JSON.stringify(lines(pace)));
/**
 * An empty name gives the Harbour folder itself. It can be called once the program has been
 * started, as the workspace is its own.
 */
const made = (name: string) => join(program.workspace, 'Harbour', name);
const progress = () => page.getByTestId('chat-making');

/**
 * Begins in the Harbour folder, so that what is made is put there. Without a kind, the chat's own
 * choice is left as it is. The function returns when the words are sent, not when the page is
 * made; callers wait for that themselves.
 */
async function ask(words: string, kind?: string): Promise<void> {
  await page.goto(new URL('/app/~local/?view=files&at=Harbour', page.url()).href);
  await page.getByRole('main').getByRole('button', { name: 'New', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Create with Vyr' }).click();
  if (kind) {
    await page.getByTestId('chat-kind').click();
    await page.getByTestId(`menu-kind-${kind}`).click();
  }
  await page.getByTestId('chat-field').fill(words);
  await page.keyboard.press('Enter');
}

async function shown() {
  // Waits until the frame of the preview is there. A document opens for editing instead, so its
  // test takes documentFrame.
  const element = await page.locator('iframe[src*="mode=preview"]').elementHandle();
  return (await element!.contentFrame())!;
}

test('a document is written section by section, opens to be written in, and leads back to the chat', async () => {
  await ask('Write about lighthouses');
  // This line exists while the second section is being written and the first is done. The 40
  // milliseconds per token keep it up long enough to be seen.
  await progress().getByText('Writing “The log” … 1 of 2 done').waitFor();
  const frame = await documentFrame(page);
  await frame.getByText('Wipe the lens.').first().waitFor();
  const html = readFileSync(made('Keeping the light.html'), 'utf8');
  // The cover has to carry a name and to come before the heading of the last section, so this
  // checks the order as well as the presence of both.
  expect(html).toMatch(/data-lx-doc-cover="\w+"[\s\S]*<h2[^>]*>The log<\/h2>/);
  await page.getByTestId('back-to-chat').click();
  await page.getByTestId('chat-card').getByText('In Harbour').waitFor();
});

test('a deck comes in a design, with all its words', async () => {
  await ask('Slides, please');
  await (await shown()).getByText('Keeping the light').first().waitFor();
  const pages = readdirSync(made('')).map((name) => readFileSync(made(name), 'utf8'));
  // The document of the test before has the same title and lies in the same folder, so the deck is
  // known by its design mark and not by its file name.
  const html = pages.find((text) => text.includes('data-lx-deck-design='))!;
  // One phrase each from the plan, from the second slide and from the closing slide, so that a
  // design that drops any of these parts is noticed.
  for (const words of ['Evening talk', 'Every two hours: a round', 'Whoever sails past counts on you.'])
    expect(html).toContain(words);
});

test('a form and a quiz each keep an answer', async () => {
  await ask('Who will come', 'form');
  const form = await shown();
  await form.getByLabel('Name').fill('Ada');
  await choose(form.getByText('Sunday'), form.getByLabel('Sunday'));
  await form.getByRole('button', { name: 'Sign up' }).click();
  await form.getByText('Sent. Thank you!').waitFor();

  await ask('Test me');
  const quiz = await shown();
  await choose(quiz.getByText('Oslo'), quiz.getByLabel('Oslo'));
  await quiz.getByRole('button', { name: 'Hand in' }).click();
  await quiz.getByText('Sent. Thank you!').waitFor();
  const data = join(program.workspace, '.lumivex/data');
  // Each file is parsed as a whole, which works because each holds a single answer. The form and
  // the quiz have a file of their own, hence two rows.
  const rows = readdirSync(data)
    .filter((name) => name.endsWith('.jsonl'))
    .map((name) => JSON.parse(readFileSync(join(data, name), 'utf8')).data);
  expect(rows).toHaveLength(2);
  // The labels "Name" and "Day" have become the keys name and day, and the choice is kept by its
  // words.
  expect(rows).toContainEqual(expect.objectContaining({ responses: { name: 'Ada', day: 'Sunday' } }));
  expect(rows).toContainEqual(expect.objectContaining({ score: 1, maxScore: 1 }));
});

test('a web page opens; one that is stopped leaves nothing, and can be gone on with', async () => {
  await ask('The café needs a page');
  await (await shown()).getByText('Coffee beside the boats.').waitFor();
  expect(existsSync(made('Harbour café.html'))).toBe(true);

  // The list is taken after the web page was made, so that it holds everything that has to be
  // there unchanged at the end.
  const before = readdirSync(made(''));
  // With answers that come at once, the page could be finished before Stop is pressed. At 50
  // milliseconds per token there is time for it.
  script(50);
  await ask('Write about fish');
  await progress().getByRole('button', { name: 'Stop' }).click();
  // The offer to go on appears when the stopping is done, so the folder is compared after that and
  // not in the middle of it.
  await page.getByTestId('chat-resume').getByText('Fish').waitFor();
  expect(readdirSync(made(''))).toEqual(before);
});
