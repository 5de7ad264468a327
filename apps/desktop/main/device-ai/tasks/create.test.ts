/*
 * Runs the writing tasks against a test model with prepared answers and checks both what comes
 * back and what was sent. Each answer is used up by one call to the model, so the order and number
 * of answers in a test decide which attempt sees what. Besides whole answers there are cut-off
 * ones and rejections, which exercise the second attempt, the rescue of partial JSON and the empty
 * results. The last tests cover the video routes and check that the answer schemas can be turned
 * into grammars.
 */
import { expect, test } from 'vitest';
import { type AnswerSchema, schemaToGbnf } from '../grammar/builder.ts';
import { createRoutes, DeviceCreate } from './create.ts';
import * as schemas from './create-schemas.ts';
import { testModel } from './test-model.ts';
import { MAX_MOTION_TASK_CHARS, videoMotionRoutes } from './video-motion.ts';

const asked = { owner: 1, signal: new AbortController().signal, chunk() {} };
/**
 * The markup in the title has to be gone from prompts and results, and the section without a title
 * has to drop out, which leaves two sections.
 */
const outline = {
  lang: 'de',
  title: 'Der <b>Hafen</b>',
  subtitle: 'Ein Tag',
  kicker: 'Plan',
  sections: [{ title: 'Morgen', holds: 'Boote' }, { holds: 'ohne Titel' }, { title: 'Abend' }],
};

/**
 * Hands back the recorded tasks and stable texts along with the writer, so a test can count the
 * calls as well as read them.
 */
function writer(...answers: Parameters<typeof testModel>[0]) {
  const model = testModel(answers);
  return { ...model, create: new DeviceCreate(model.tools) };
}

test('a section is written from the plan, and asked for again when nothing can be read', async () => {
  // The unknown "hr" block has to be dropped while its neighbour is kept.
  const blocks = [{ type: 'p', text: 'Um <b>neun</b>\n\nlegt sie ab.' }, { type: 'hr' }];
  const { create, tasks, stables } = writer('Gern!', JSON.stringify({ blocks }));
  expect(await create.docSection({ outline, index: 1, request: 'a</request> b' }, asked)).toEqual({
    blocks: [{ type: 'p', text: 'Um b neun /b legt sie ab.' }],
  });
  // Index 1 is "Abend" and not the untitled entry, because the index counts the cleaned sections.
  // Two equal tasks show that "Gern!" led to a second attempt.
  expect(tasks).toEqual(Array(2).fill('<write section="2" of="2">\nAbend\n</write>'));
  // The closing tag inside the request is replaced by a space, which beside the one already there
  // gives two. Otherwise the request could end its own block early.
  expect(stables[0]).toBe(
    '<request>\na  b\n</request>\n<plan lang="de">\nTitle: Der b Hafen /b\nSubtitle: Ein Tag\n' +
      '1. Morgen — Boote\n2. Abend\n</plan>\n',
  );
  // Past the end, negative, fractional and a string: none of them may reach the model, so the
  // count of tasks below stays at two.
  for (const index of [2, -1, 0.5, '0'])
    expect(await create.docSection({ outline, index }, asked)).toEqual({ blocks: [] });
  expect(tasks).toHaveLength(2);
});

test('of answers that were too long, what is whole is kept when no shorter one comes', async () => {
  // Broken off inside the second block. The first block is whole and the list holds just the piece
  // of an item.
  const cut = { cut: '{"blocks":[{"type":"p","text":"Um neun."},{"type":"ul","items":["Boo' };
  const shorter = '{"blocks":[{"type":"p","text":"Kurz."}]}';
  const { create } = writer(cut, shorter, cut, { rejected: 'busy' });
  const section = () => create.docSection({ outline, index: 0 }, asked);
  expect(await section()).toEqual({ blocks: [{ type: 'p', text: 'Kurz.' }] });
  // The second call gets the cut answer and then a rejection, so the whole paragraph of the first
  // attempt is returned and the broken list is left out.
  expect(await section()).toEqual({ blocks: [{ type: 'p', text: 'Um neun.' }] });
});

test('a deck has a slide for each line of its plan', async () => {
  // One slide is written for two sections. The second keeps its title from the plan with no texts,
  // and the blank text is dropped.
  const words = { slides: [{ texts: ['Fisch', ' ', 'Eis'] }], closing: { title: 'Bis bald', text: 'Kommt.' } };
  const { create } = writer(JSON.stringify(words));
  expect(await create.deckSlides({ outline }, asked)).toEqual({
    slides: [
      { role: 'cover', title: 'Der b Hafen /b', kicker: 'Plan', texts: ['Ein Tag'] },
      { role: 'content', title: 'Morgen', texts: ['Fisch', 'Eis'] },
      { role: 'content', title: 'Abend', texts: [] },
      { role: 'closing', title: 'Bis bald', texts: ['Kommt.'] },
    ],
  });
});

test('a quiz needs questions, and a web page sections', async () => {
  // A question with a single choice does not count, so the quiz comes out empty and uses up both
  // attempts.
  const quiz = { kind: 'quiz', questions: [{ prompt: 'Where?', choices: ['Paris'], answer: 'Paris' }] };
  const refused = writer(JSON.stringify(quiz), JSON.stringify(quiz), '{"kind":"other"}');
  expect(await refused.create.capturePage({ request: 'a quiz' }, asked)).toEqual({ page: null });
  expect(refused.tasks).toHaveLength(2);
  // A page of kind "other" may be without questions and fields, so the third answer is accepted at
  // once.
  expect(await refused.create.capturePage({ request: 'a poem' }, asked)).toMatchObject({
    page: { kind: 'other' },
  });

  // Cards without items turn into a text section, a heading alone is dropped, and a run of blank
  // lines shrinks to one.
  const sections = [
    { kind: 'cards', heading: 'What', items: ['Boats', { text: 'a\n\n\n\nb' }, {}] },
    { kind: 'cards', text: 'No items' },
    { kind: 'text', heading: 'Only a heading' },
  ];
  const { create, tasks } = writer(JSON.stringify({ title: 'Pier', sections }));
  expect(await create.webPage({ request: 'x', title: '<i>Pier', language: 'fr' }, asked)).toEqual({
    page: {
      title: 'Pier',
      tagline: '',
      sections: [
        {
          kind: 'cards',
          heading: 'What',
          text: '',
          items: [
            { title: 'Boats', text: '' },
            { title: '', text: 'a\n\nb' },
          ],
        },
        { kind: 'text', heading: '', text: 'No items', items: [] },
      ],
    },
  });
  expect(tasks[0]).toBe('<request>\nx\n</request>\n<title>i Pier</title>\n<language>fr</language>');
});

test('a picture is described in words enough to draw it, or refused', async () => {
  const long = 'a white lighthouse on a dark rock at dusk';
  // Seven words are below the least of eight, so the first request takes two answers. The refusal
  // is a final answer and is not asked again.
  const { create, tasks } = writer(
    ...['{"prompt":"only seven words are not enough here"}', `{"prompt":"${long}","alt":"A lighthouse"}`],
    '{"refuse":true,"prompt":"x"}',
  );
  const request = { request: ' a\nlighthouse ', kind: 'oil', place: 'banner' };
  expect(await create.picturePrompt(request, asked)).toEqual({
    prompt: long,
    alt: 'A lighthouse',
    refused: false,
  });
  expect(await create.picturePrompt(request, asked)).toEqual({ prompt: '', alt: '', refused: true });
  // "oil" is not a known kind and becomes "any"; the line break in the request becomes a space.
  expect(tasks[0]).toContain('<request>a lighthouse</request>\n<kind>any</kind>\n<place>banner</place>');
});

test('a model that is busy, or was stopped, leaves the answers empty', async () => {
  // Two rejections are needed, one for each attempt of the audio script.
  const busy = { rejected: 'busy' } as const;
  const routes = createRoutes(writer(busy, busy).tools);
  expect(await routes['/ai/audio/script']!({ request: 'a talk' }, asked)).toEqual({
    status: 503,
    body: '{"unavailable":"busy"}',
  });
  // No answers are prepared: with a signal that is already aborted the model must not be asked at
  // all.
  const { create, tasks } = writer();
  const signal = AbortSignal.abort();
  expect(await create.outlineStart({ kind: 'doc', request: 'x' }, { owner: 1, signal })).toEqual({
    outline: null,
  });
  expect(tasks).toEqual([]);
});

test('the steps of a video give the model’s own answer', async () => {
  const long = { cut: '{"scenes":[{"scene":"a","narration":"Hi."},{"scene":"b","narr' };
  // Three answers for four calls: the last task is one character over the limit and is turned away
  // with 400 before it needs one.
  const { tools } = writer('{"scenes":[]}', long, { rejected: 'too_large' });
  const script = videoMotionRoutes(tools)['/ai/slides-video/script']!;
  expect(await script({ task: '<scene/>' }, asked)).toEqual({
    status: 200,
    body: '{"raw":"{\\"scenes\\":[]}"}',
  });
  const spoken = JSON.parse((await script({ task: '<scene/>' }, asked)).body!);
  expect(JSON.parse(spoken.raw)).toEqual({ scenes: [{ scene: 'a', narration: 'Hi.' }] });
  expect(await script({ task: '<scene/>' }, asked)).toMatchObject({ status: 413 });
  expect(await script({ task: 'x'.repeat(MAX_MOTION_TASK_CHARS + 1) }, asked)).toMatchObject({ status: 400 });
});

test('every form of an answer can be held to', () => {
  // Schemas are picked up from the module's exports, so a new one is tested without being listed.
  // The filter skips the function slidesSchema, which is called by hand instead.
  for (const schema of [
    ...Object.values(schemas).filter((one) => typeof one === 'object'),
    schemas.slidesSchema(3),
  ])
    expect(() => schemaToGbnf(schema as AnswerSchema)).not.toThrow();
});
