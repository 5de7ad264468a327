/*
 * Follows a script from the wish to the recording through the functions of `audio-run.ts`, without
 * any screen. The run is state of the module and outlives each test, which is why many of them
 * start with `dropAudio`. `changeAudio` sets up phases and results directly where the way to them
 * is not the subject. Where something is recorded, `fetch` is replaced, so no service is needed.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { lacksPack, offerSpeechModel } from '../../generation/private-setup/offers.ts';
import {
  audioRun,
  beginAudio,
  changeAudio,
  dropAudio,
  holdsScript,
  moveAudio,
  recordScript,
  returnToScript,
  stopAudio,
  writeScript,
} from './audio-run.ts';

// With `spy`, the real functions go on working and can be overridden one by one, as the last test
// does.
vi.mock('../../generation/private-setup/offers.ts', { spy: true });

// Takes back the replaced `fetch` only; neither the run nor the mocks are reset here.
afterEach(() => vi.unstubAllGlobals());

test('a script that no file holds yet is worth a question, a short wish is none', async () => {
  beginAudio({ dest: { kind: 'folder', folderPath: 'own' }, lang: 'en', request: 'The tide', onMade() {} });
  // `holdsScript` is asked three times: for the bare wish, for the written script, and once the
  // phase is "done". Only the middle one would be lost on leaving.
  const held = [holdsScript()];
  changeAudio({ isOwnScript: true });
  await writeScript();
  held.push(holdsScript());
  changeAudio({ phase: 'done' });
  expect([...held, holdsScript()]).toEqual([false, true, false]);
});

// One script with speakers and one without. In the second, the added line has no speaker and must
// come back with null, not with a made-up name.
test.each([
  ['Ada: We meet at 10:30.\nBen: Where?', { speaker: 'Ada', text: 'At the pier.' }],
  ['The pier is old.\n\nIt has three lamps.', { speaker: null, text: 'One is lit.' }],
])(
  'whoever goes back to their own words finds there what they have changed in the lines',
  async (request, line) => {
    beginAudio({ dest: { kind: 'folder', folderPath: 'w' }, lang: 'en', request, onMade() {} });
    // Sets the start by hand, since a run for the same folder may be left over from the case
    // before.
    changeAudio({ phase: 'asking', isOwnScript: true });
    await writeScript();
    const { project } = audioRun.get()!;
    // `with` copies the cast, so the project that the run holds isn't altered behind its back. A
    // voice and a title have no place in the plain text, so they show whether more than the words
    // survives the way back.
    const cast = project!.cast.with(0, { ...project!.cast[0]!, voice: 'girl' });
    const changed = { ...project!, title: 'Tonight', cast, turns: [...project!.turns, line] };
    changeAudio({ project: changed });
    // Leads from the script back to the request, which by then has to contain the added line.
    stopAudio();
    expect(audioRun.get()!.request).toContain(line.text);
    await writeScript();
    expect(audioRun.get()).toMatchObject({ phase: 'plan', project: changed });
  },
);

test('whoever goes back and forth finds every line with its speaker, and none from a line that was left empty', async () => {
  // Even numbers are Ada's and odd ones Ben's, so the last line, 299, belongs to Ben. A lost or
  // doubled line would shift the speakers.
  const lines = Array.from({ length: 300 }, (_, at) => `${at % 2 ? 'Ben' : 'Ada'}: ${at}`);
  const request = `The pier, 1912.\n${lines.join('\n')}`;
  beginAudio({ dest: { kind: 'folder', folderPath: 'w' }, lang: 'en', request, onMade() {} });
  changeAudio({ phase: 'asking', isOwnScript: true });
  await writeScript();
  const { project } = audioRun.get()!;
  const [first, ...others] = project!.turns;
  const bell = { speaker: null, text: 'A bell.' };
  // Two lines are slipped in after the second turn: an empty one of Ben's and one without a
  // speaker.
  changeAudio({
    project: {
      ...project!,
      turns: [first!, others[0]!, { speaker: 'Ben', text: '' }, bell, ...others.slice(1)],
    },
  });
  stopAudio();
  await writeScript();
  const { turns } = audioRun.get()!.project!;
  // The empty line is gone and others[1] follows the bell at once. As this script names speakers,
  // the line without one comes back as the Narrator's.
  expect(turns.slice(0, 4)).toEqual([first, others[0], { speaker: 'Narrator', text: 'A bell.' }, others[1]]);
  expect(turns.at(-1)).toEqual({ speaker: 'Ben', text: '299' });
});

test('a script that comes with the wish is read aloud as it stands', async () => {
  const dest = { kind: 'chat', threadId: 'ferry' } as const;
  beginAudio({ dest, lang: 'en', request: 'The ferry leaves at nine.', isOwnScript: true, onMade() {} });
  await writeScript();
  expect(audioRun.get()).toMatchObject({
    phase: 'plan',
    project: { turns: [{ text: 'The ferry leaves at nine.' }] },
  });
});

// `lang` says "en" while the words are German; the written project has to follow the words.
test('somebody’s own words are read aloud in their language, whatever the window’s is', async () => {
  dropAudio();
  const request = 'Die Fähre fährt um neun, und wer mit uns kommt, ist bis zum Abend nicht zu Hause.';
  beginAudio({
    dest: { kind: 'folder', folderPath: 'w' },
    lang: 'en',
    request,
    isOwnScript: true,
    onMade() {},
  });
  await writeScript();
  expect(audioRun.get()!.project!.lang).toBe('de');
});

test('a new wish waits beside a script that isn’t recorded yet, and replaces it only once it is written itself', async () => {
  dropAudio();
  // Each call is a new wish for the same folder, as when somebody asks again from the same place.
  const wish = (request: string) =>
    beginAudio({ dest: { kind: 'folder', folderPath: 'w' }, lang: 'en', request, onMade() {} });
  wish('The tide comes twice a day.');
  changeAudio({ isOwnScript: true });
  await writeScript();
  // Kept to compare the whole run later, not just its project.
  const written = audioRun.get();
  // Two wishes in a row, because the second must replace the first and not push the waiting script
  // out.
  wish('The moon');
  wish('The sun');
  expect(audioRun.get()).toMatchObject({ phase: 'asking', request: 'The sun', project: null });
  // True although `project` is null: the script that was set aside still counts as something to
  // lose.
  expect(holdsScript()).toBe(true);
  returnToScript();
  expect(audioRun.get()).toEqual(written);
  wish('The sun is a star.');
  changeAudio({ isOwnScript: true });
  await writeScript();
  // Only now is the old script given up, which the null in `before` shows.
  expect(audioRun.get()).toMatchObject({ project: { turns: [{ text: 'The sun is a star.' }] }, before: null });
});

test('each conversation finds its own script again, also when that of another one is recorded by then', async () => {
  dropAudio();
  // The request is empty by default, so a script that turns up after `begin` can only come from
  // what was kept for that thread.
  const begin = (threadId: string, request = '') =>
    beginAudio({ dest: { kind: 'chat', threadId }, lang: 'en', request, isOwnScript: true, onMade() {} });
  // The second conversation begins while the script of the first is still unrecorded, so both have
  // to be kept at once.
  for (const threadId of ['tides', 'gulls']) {
    begin(threadId, `About ${threadId}.`);
    await writeScript();
  }
  begin('tides');
  expect(audioRun.get()).toMatchObject({ phase: 'plan', request: 'About tides.' });
  // Being "done" before the drop is what marks this script as recorded, so that it isn't kept any
  // longer.
  changeAudio({ phase: 'done' });
  dropAudio();
  begin('gulls');
  expect(audioRun.get()).toMatchObject({ phase: 'plan', request: 'About gulls.' });
  changeAudio({ phase: 'done' });
  dropAudio();
  expect(holdsScript()).toBe(false);
  // Nothing is left for this conversation by now, so it starts over with an empty wish.
  begin('tides');
  expect(audioRun.get()).toMatchObject({ phase: 'asking', request: '' });
});

test('a script goes where its folder goes, and so does a recording that is made anew', () => {
  dropAudio();
  const dest = { kind: 'folder', folderPath: 'w/Fair' } as const;
  beginAudio({ dest, lang: 'en', request: 'The tide', onMade() {} });
  // Gives the run a finished file inside the folder, so that the move has two paths to correct:
  // the destination and the key of the result.
  changeAudio({ result: { key: 'w/Fair/tide.mp3', filename: 'tide.mp3', title: 'Tide', durationSec: 9 } });
  moveAudio('w/Fair', 'w/Market');
  expect(audioRun.get()).toMatchObject({
    dest: { folderPath: 'w/Market' },
    result: { key: 'w/Market/tide.mp3' },
  });
});

// The ending of the earlier file decides: the key of an MP3 is sent along, and that of an M4A is
// left out, which makes a new file.
test.each([
  ['a.mp3', 'w/a.mp3'],
  // This computer has made it, before the service was asked.
  ['a.m4a', undefined],
])('after a change, %s is recorded anew where the service can do that', async (name, fileKey) => {
  let sent: unknown;
  vi.stubGlobal('fetch', async (_address: string, { body }: RequestInit) => {
    // `Response` reads the body whatever form `fetch` was given it in, so the test doesn't depend
    // on how it is packed.
    sent = JSON.parse(await new Response(body).text());
    return Response.json({ key: 'w/b.mp3', filename: 'b.mp3', title: 'b', durationSec: 1, project: {} });
  });
  dropAudio();
  beginAudio({ dest: { kind: 'folder', folderPath: 'w' }, lang: 'en', request: 'Low tide.', onMade() {} });
  changeAudio({ isOwnScript: true });
  await writeScript();
  // Stands for an earlier recording, whose key `recordScript` may pass on.
  changeAudio({ result: { key: `w/${name}`, filename: name, title: 'a', durationSec: 1 } });
  await recordScript();
  expect(audioRun.get()?.phase).toBe('done');
  expect((sent as { fileKey?: string }).fileKey).toBe(fileKey);
});

test('without a voice on this computer, one is offered, and the script is recorded once it is there', async () => {
  // Builds a new response for each call, as a body can be read only once.
  const record = vi.fn(async () =>
    Response.json({ key: 'w/b.mp3', filename: 'b.mp3', title: 'b', durationSec: 1, project: {} }),
  );
  vi.stubGlobal('fetch', record);
  dropAudio();
  beginAudio({ dest: { kind: 'folder', folderPath: 'w' }, lang: 'en', request: 'Low tide.', onMade() {} });
  changeAudio({ isOwnScript: true });
  await writeScript();
  // Holds for every call until the reset at the end, whereas the answers to the offer below count
  // once each.
  vi.mocked(lacksPack).mockReturnValue(true);
  const offer = vi.mocked(offerSpeechModel).mockResolvedValueOnce(false);
  await recordScript();
  // After a no, the script is back in its plan and nothing has been sent.
  expect([audioRun.get()?.phase, record.mock.calls.length]).toEqual(['plan', 0]);
  offer.mockResolvedValueOnce(true);
  await recordScript();
  expect(audioRun.get()?.phase).toBe('done');
  // The hook after each test doesn't undo this mock, so the forced answer is cleared here.
  vi.mocked(lacksPack).mockReset();
});
