/*
 * Plays the making of a film in a browser, from the choice of sources through the storyboard to a
 * job that is done, refused, failed or gone, with a sample api in place of the server. A flow is
 * begun or resumed under a key, drawn by `VideoFlow` under the same key, and checked both on the
 * page and in the store. What outlasts a reload lies in session storage, so a reload is imitated
 * by filling that storage and resuming with an empty store. Hearing, the choice of kind and the
 * conversion of files are tested directly, without a flow.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { pptxOf, shape } from '../../drive/viewer/test-files.ts';
import { SAMPLE_PLAN, sampleVideoApi } from '../../kit-page/sample-video.ts';
import { flowOf, moveFlow, putFlow, videoFlows } from './flow-state.ts';
import { beginVideo, resumeVideo, type VideoHost } from './flow-steps.ts';
import { recall, remember } from './job-memory.ts';
import { VideoKindChoice } from './kind-choice.tsx';
import { createHearing } from './narration.ts';
import type { SlidesVideoApi } from './slides-video-api.ts';
import { videoUploadFile } from './sources.ts';
import { VideoFlow } from './video-flow.tsx';

/**
 * Seven, so that three columns leave a last row with one card, which the test of the arrow keys
 * needs.
 */
const PAGES = Array.from({ length: 7 }, (_, at) => `Page ${at + 1}`);
/**
 * That test also counts on the cards standing from Page 1 to Page 7; `updatedAt` falls from 9 to 3
 * in the same order.
 */
const FOLDERS = [
  {
    name: 'Fair',
    tree: PAGES.map((name, at) => ({
      type: 'file' as const,
      name: `${name}.html`,
      path: `w/Fair/${name}.html`,
      updatedAt: 9 - at,
    })),
  },
];

/**
 * Lays the changes over a fresh sample, so a test names just the calls it cares about.
 */
const api = (changes: Partial<SlidesVideoApi> = {}) => ({ ...sampleVideoApi(0), ...changes });
const hostWith = (changes: Partial<VideoHost> = {}): VideoHost => ({
  workspaceId: 'w',
  api: api(),
  // The id is the name of the file that was sent, which lets a test foretell the path of an upload
  // and see the name after conversion.
  bring: async (_, file) => ({ id: file.name }),
  ...changes,
});
const told = () => document.querySelector('[role=alert]')?.textContent;
/**
 * `key` has to be the one the flow was begun with, or the component looks at another flow.
 */
const show = (host: VideoHost, key = 'a') =>
  render(
    <I18nProvider>
      <div style={{ width: 720 }}>
        <VideoFlow flowKey={key} host={host} folders={FOLDERS} />
      </div>
    </I18nProvider>,
  );

// Store and session storage both outlive a test, and the same keys are used again and again.
beforeEach(() => {
  videoFlows.set(new Map());
  sessionStorage.clear();
});

test('somebody makes a film of a page and a file, and finds their words in it', async () => {
  const plan = vi.fn(async () => SAMPLE_PLAN);
  const start = vi.fn(sampleVideoApi(0).start);
  const sample = api({ plan, start });
  // Done at the first question, so the film appears without any progress in between.
  sample.status = async (id) => ({
    id,
    state: 'done',
    result: { path: 'w/Fair/Fair.mp4', seconds: 48.6, bytes: 3_240_000, title: 'Fair' },
  });
  const onMade = vi.fn();
  const saveFirst = vi.fn(async () => true);
  const folderBeside = (path: string) => `beside ${path}`;
  const host = hostWith({ api: sample, onMade, saveFirst, folderBeside, threadId: 'a' });
  beginVideo('a', host);
  await show(host);
  await page.getByRole('button', { name: /^Page 2/ }).click();
  // The ending in capitals checks that a deck is known, and converted, whatever the case of its
  // name.
  const deck = new File([pptxOf([{ shapes: shape({ at: [0, 0, 9, 9], lines: ['Hi'] }) }])], 'Boats.PPTX');
  await userEvent.upload(document.querySelector<HTMLInputElement>('input[type=file]')!, deck);
  // Reading and uploading take a while, so the deck has to turn ready before the scenes are
  // planned.
  await expect
    .poll(() => flowOf('a')!.sources.map(({ kind, status }) => [kind, status]))
    .toEqual([
      ['page', 'ready'],
      ['deck', 'ready'],
    ]);
  await page.getByRole('button', { name: 'Plan the scenes' }).click();
  // A page of the workspace goes by its path, an upload by its id. That id is "Boats.html" because
  // the deck became a page before it was brought.
  const body = { paths: ['w/Fair/Page 2.html'], uploads: ['Boats.html'], brief: '' };
  await expect.poll(() => plan).toHaveBeenCalledWith(body, expect.anything());
  expect(saveFirst).toHaveBeenCalledBefore(plan);

  const first = page.getByRole('listitem', { name: 'Scene 1' });
  // The words typed here have to survive the modes that follow: silent, then the notes, which show
  // their own text, and back to the person's words.
  await first.getByRole('textbox').fill('Welcome, all of you.');
  const says = first.getByRole('combobox');
  await says.selectOptions('Silent');
  await says.selectOptions('Speaker notes');
  await expect.element(first.getByRole('textbox')).toHaveValue('Welcome them. Smile.');
  await says.selectOptions('Your words');
  await expect.element(first.getByRole('textbox')).toHaveValue('Welcome, all of you.');
  await page.getByRole('checkbox', { name: 'Show scene 2' }).click();
  await page.getByRole('button', { name: 'Make the video' }).click();

  // 48.6 seconds are rounded down to 0:48, and 3,240,000 bytes are 3.24 million, shown as 3.2 MB.
  await expect.element(page.getByText('0:48 · 3.2 MB')).toBeVisible();
  const { storyboard, folderPath } = start.mock.calls[0]![0];
  // The stubbed prefix shows that the folder is what the host answered for the chosen page.
  expect(folderPath).toBe('beside w/Fair/Page 2.html');
  // Scene 2 was unticked above; the third is out although nobody touched it here.
  expect(storyboard.scenes.map(({ include }) => include)).toEqual([true, false, false]);
  expect(storyboard.scenes[0]!.narration).toEqual({ mode: 'own', text: 'Welcome, all of you.' });
  // Once before the plan, and once more by the time the film is made.
  expect(saveFirst).toHaveBeenCalledTimes(2);
  expect(onMade).toHaveBeenCalledOnce();
  // A finished job stays remembered, marked as made, so that a reload can show it again. Closing
  // clears both the flow and the memory.
  expect(recall('a')).toEqual({ jobId: expect.any(String), isMade: true });
  await page.getByRole('button', { name: 'Close' }).click();
  expect([flowOf('a'), recall('a')]).toEqual([undefined, null]);
});

test('a refusal says why, and keeps what was chosen and written', async () => {
  const refuse = async () => {
    // The reason travels as `data.code`; the message of the error itself is not what the person
    // reads.
    throw Object.assign(new Error('no'), { data: { code: 'video_busy' } });
  };
  const host = hostWith({ api: api({ start: refuse }) });
  beginVideo('a', host, { paths: ['w/a.html'], brief: 'For parents' });
  await show(host);
  await page.getByRole('button', { name: 'Plan the scenes' }).click();
  const words = page.getByRole('textbox', { name: 'Words of scene 1' });
  await words.fill('Welcome, all of you.');
  await page.getByRole('button', { name: 'Close' }).click();
  // Closing with written words asks first. The answer null leaves the flow open, as the next steps
  // go on in the same storyboard.
  await expect.poll(() => currentNotices().questions.length).toBe(1);
  currentNotices().questions[0]!.answer(null);
  await page.getByRole('checkbox', { name: 'Show scene 2' }).click();
  await page.getByRole('button', { name: 'Make the video' }).click();
  await expect.poll(told).toMatch(/^Another video is being made/);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.element(page.getByRole('textbox', { name: /What should it say/ })).toHaveValue('For parents');
  // Planning again brings a new plan of the same scenes; the words and the unticked scene have to
  // be carried over into it.
  await page.getByRole('button', { name: 'Plan the scenes' }).click();
  await expect.element(words).toHaveValue('Welcome, all of you.');
  await expect.element(page.getByRole('checkbox', { name: 'Show scene 2' })).not.toBeChecked();

  // A reply of the conversation proposes the film once more.
  beginVideo('a', host, { paths: ['w/a.html'], brief: 'For children' });
  // The same page with another brief still counts as the same film here, so the words are kept
  // once more.
  await page.getByRole('button', { name: 'Plan the scenes' }).click();
  await expect.element(words).toHaveValue('Welcome, all of you.');
});

test('a film that was asked for before a reload is followed; one that is gone lets the person begin again', async () => {
  remember('b', { jobId: 'j1' });
  const gone = Object.assign(new Error(), { status: 404 });
  const { ApiError } = await import('../../core/service/api-client.ts');
  // One answer that the film is running, then a plain error that merely carries the status 404,
  // then a real `ApiError` for every further question.
  const status = vi
    .fn<SlidesVideoApi['status']>()
    .mockResolvedValueOnce({ id: 'j1', state: 'running', progress: { stage: 'frames', done: 1, total: 4 } })
    .mockRejectedValueOnce(gone)
    .mockRejectedValue(new ApiError(404, ''));
  const host = hostWith({ threadId: 'b', api: api({ status }) });
  resumeVideo('b', host);
  await show(host, 'b');
  // Label and count stand in neighbouring elements, so their text joins without a space; 1 of 4
  // frames is done.
  await expect.element(page.getByRole('status')).toHaveTextContent('The scenes are drawn1/4');
  await expect.poll(told).toMatch(/stopped before it was finished/);
  expect([flowOf('b')!.step, recall('b')]).toEqual(['sources', null]);
  // An entry whose `jobId` is a number is not accepted: it reads as if nothing were remembered.
  sessionStorage.setItem('lx-sv-job:b', '{"jobId":7}');
  expect(recall('b')).toBeNull();
});

test('a film that was there before a reload is shown again, and has no second card', async () => {
  const result = { path: 'w/Fair/Fair.mp4', seconds: 48.6, bytes: 3_240_000, title: 'Fair' };
  const onMade = vi.fn();
  const status = async (id: string) => ({ id, state: 'done' as const, result });
  // `isMade` says that the conversation already has its card, so resuming must reach the last step
  // without calling `onMade`.
  remember('d', { jobId: 'j1', isMade: true });
  resumeVideo('d', hostWith({ api: api({ status }), onMade, threadId: 'd' }));
  await expect.poll(() => flowOf('d')?.step).toBe('done');
  expect([onMade.mock.calls, recall('d')]).toEqual([[], { jobId: 'j1', isMade: true }]);
});

test('a film of many scenes is remembered without their pictures, which would leave no room for words', () => {
  // A picture of three million characters stands for the stills of a long film. The brief has to
  // come back, and `stills` as an empty object.
  const plan = { ...SAMPLE_PLAN, stills: { s1: 'x'.repeat(3_000_000) } };
  putFlow('long', { brief: 'For parents', plan });
  remember('long', { jobId: 'j', flow: flowOf('long') });
  expect(recall('long')).toMatchObject({ jobId: 'j', flow: { brief: 'For parents', plan: { stills: {} } } });
  remember('long', null);
});

test('a film that fails after a reload gives back the scenes with the person’s words', async () => {
  const status = vi.fn<SlidesVideoApi['status']>(async (id) => ({ id, state: 'running' }));
  const host = hostWith({ threadId: 'c', api: api({ status }) });
  beginVideo('c', host, { paths: ['w/a.html'], brief: 'For parents' });
  const before = await show(host, 'c');
  await page.getByRole('button', { name: 'Plan the scenes' }).click();
  const words = page.getByRole('textbox', { name: 'Words of scene 1' });
  await words.fill('Welcome, all of you.');
  await page.getByRole('button', { name: 'Make the video' }).click();
  await expect.poll(() => recall('c')).not.toBeNull();
  // Copied while the job is still running, because the failure below may change what is stored.
  const kept = sessionStorage.getItem('lx-sv-job:c')!;
  await before.unmount();
  status.mockImplementation(async (id) => ({ id, state: 'failed', code: 'render_failed' }));
  // The job is still followed after its component is gone. Waiting for the flow to fall back to
  // the storyboard lets that run end before the store is emptied.
  await expect.poll(() => flowOf('c')!.step).toBe('storyboard');

  // This is the reload: no flow in memory, and the storage as it was while the film was being
  // made. The words can then come from nowhere but the stored entry.
  videoFlows.set(new Map());
  sessionStorage.setItem('lx-sv-job:c', kept);
  resumeVideo('c', host);
  await show(host, 'c');
  await expect.element(words).toHaveValue('Welcome, all of you.');
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.element(page.getByRole('textbox', { name: /What should it say/ })).toHaveValue('For parents');
});

test('a conversation that gets its id keeps its film, and the files that are still on their way', async () => {
  // Held open until the flow has its new key, so the upload ends under a key that is no longer in
  // use.
  const arriving = Promise.withResolvers<{ id: string }>();
  beginVideo('new:1', hostWith({ bring: () => arriving.promise }), { files: [new File(['a'], 'a.png')] });
  await expect.poll(() => flowOf('new:1')!.sources.length).toBe(1);
  moveFlow('new:1', 'thread');
  arriving.resolve({ id: 'up' });
  await expect
    .poll(() => videoFlows.get().get('thread')!.sources[0])
    .toMatchObject({ path: 'upload:up', kind: 'image' });
  // The late upload must not bring the old key back.
  expect([...videoFlows.get().keys()]).toEqual(['thread']);
});

test('files that can’t be shown are left out, and no more than twenty come in', async () => {
  const files = ['a.zip', 'b.png'].map((name) => new File(['a'], name));
  // One file is refused and the other still comes in, so a problem doesn't empty the list.
  beginVideo('a', hostWith(), { files });
  expect(flowOf('a')).toMatchObject({ problem: 'unsupported', sources: [{ name: 'b.png' }] });
  // Of 22 paths, the first call to take them keeps 20 and says why the others are missing.
  beginVideo('a', hostWith(), { paths: Array.from({ length: 22 }, (_, at) => `w/${at}.html`) });
  expect(flowOf('a')).toMatchObject({ problem: 'too_many', sources: { length: 20 } });
});

test('chosen photos are told apart by the names of their files', async () => {
  const host = hostWith();
  const paths = ['IMG_2041.jpg', 'IMG_2042.jpg'].map((name) => `w/Fair/media/${name}`);
  // 13 is the length of "w/Fair/media/", so what remains is the name of the file.
  const tree = paths.map((path) => ({ type: 'file' as const, name: path.slice(13), path }));
  beginVideo('a', host, { paths });
  await render(
    <I18nProvider>
      <VideoFlow flowKey="a" host={host} folders={[{ name: 'Fair', tree }]} />
    </I18nProvider>,
  );
  const chips = [...document.querySelectorAll('.sv-chosen li')].map(({ textContent }) => textContent);
  expect(chips).toEqual(['IMG_2041.jpg', 'IMG_2042.jpg']);
});

test('the arrow keys lead through the pages', async () => {
  const host = hostWith();
  beginVideo('a', host);
  await show(host);
  const grid = document.querySelector<HTMLElement>('.sg-grid')!;
  // Set by hand, so the steps below don't depend on the width of the window.
  grid.style.gridTemplateColumns = 'repeat(3, 150px)';
  await page.getByRole('button', { name: /^Page 2/ }).click();
  const focused = () => document.activeElement!.querySelector('.sg-name')!.textContent;
  // From Page 2, down leads to Page 5; down again would pass the end and stops at Page 7. Home and
  // End go to Page 1 and Page 7, up goes back three to Page 4, and right and left step to Page 5
  // and back.
  const steps = ['ArrowDown', 'ArrowDown', 'Home', 'End', 'ArrowUp', 'ArrowRight', 'ArrowLeft'];
  const reached: (string | null)[] = [];
  for (const key of steps) {
    await userEvent.keyboard(`{${key}}`);
    reached.push(focused());
  }
  expect(reached).toEqual(['Page 5', 'Page 7', 'Page 1', 'Page 7', 'Page 4', 'Page 5', 'Page 4']);
  // The same key now leads backwards, from Page 4 to Page 3.
  grid.dir = 'rtl';
  await userEvent.keyboard('{ArrowRight}');
  expect(focused()).toBe('Page 3');
});

test('only the line that was asked for last is heard, and nothing stays behind', async () => {
  const made = vi.spyOn(URL, 'createObjectURL');
  const released = vi.spyOn(URL, 'revokeObjectURL');
  const sound = await sampleVideoApi(0).audition('', '', '', '');
  // The first clip is held back until the second line has been asked for, so it arrives too late.
  const late = Promise.withResolvers<Blob>();
  const audition = vi.fn().mockReturnValueOnce(late.promise).mockResolvedValue(sound);
  const marks: (string | null)[] = [];
  const hearing = createHearing({ audition }, (id) => marks.push(id));
  const { storyboard } = SAMPLE_PLAN;
  const first = hearing.hear(storyboard, 'a', 'One. Two.');
  await hearing.hear(storyboard, 'c', 'Three');
  late.resolve(sound);
  await first;
  // Just the first sentence of "One. Two." was asked for in the first call.
  expect(audition.mock.calls[0]).toEqual(['One.', 'woman', 'en', 'w/Spring fair/Plan/index.html']);
  // One address for two clips: the late one gets none, and so leaves nothing to release.
  expect(made).toHaveBeenCalledOnce();
  expect(marks.at(-1)).toBe('c');
  hearing.stop();
  expect([released.mock.calls.length, marks.at(-1)]).toEqual([1, null]);
  await hearing.hear(storyboard, 'gone', 'Four');
  // Still two calls, so the line for "gone" asked for no clip.
  expect(audition).toHaveBeenCalledTimes(2);
});

test('the proposed kind comes first, and one choice is taken at a time', async () => {
  const taken = Promise.withResolvers<void>();
  const onPick = vi.fn(() => taken.promise);
  await render(<VideoKindChoice recommended="explainer" onPick={onPick} />);
  const [first, second] = document.querySelectorAll<HTMLButtonElement>('.sv-kind');
  expect(first!.matches('[data-first]')).toBe(true);
  // Both clicks come in one go, before the page need show the buttons as disabled, so the second
  // has to be turned away by more than that attribute.
  first!.click();
  second!.click();
  expect(onPick.mock.calls).toEqual([['explainer']]);
  await expect.poll(() => second!.disabled).toBe(true);
  taken.resolve();
  await expect.poll(() => second!.disabled).toBe(false);
});

// The ending is matched in any case, and just the last one is replaced, so "a.b.csv" keeps "a.b".
// ".md" has an empty stem and becomes "Slides". Pictures and pages have no converter.
test.each([
  ['notes.MD', 'notes.html'],
  ['.md', 'Slides.html'],
  ['a.b.csv', 'a.b.html'],
  ['a.png', 'a.png'],
  ['page.html', 'page.html'],
])('%s is uploaded as %s', async (name, sent) => {
  const file = new File(['# Hi'], name);
  const made = await videoUploadFile(file);
  expect(made.name).toBe(sent);
  // A file that needs no conversion has to come back as the very same object, not as a copy.
  expect(made === file).toBe(name === sent);
  if (made !== file)
    expect([made.type, await made.text()]).toEqual(['text/html', expect.stringContaining('data-lx-doc')]);
});
