// The player in the app's own window: how it is brought here, what of a sample people get, and how the example behaves.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { MotionPlayer, MotionPlayerApi, MountOptions } from '#shared/motion/explainer/dom/player-api.ts';
import { scriptFromPage } from '#shared/motion/explainer/dom/script-from-page.ts';
import { explainerPage } from '#shared/motion/explainer/page-markup.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import '../../core/kit/look.css';
import { ExampleExplainer } from './example-explainer.tsx';
import { loadMotionRuntime } from './load-runtime.ts';
import { explainerFileUrl, withClips } from './media-files.ts';
import { loadSampleScript, sampleScript, writePath } from './samples.ts';
import { cloneSceneFrame } from './scene-frames.ts';

/**
 * The property is optional so that a test can take the player away again as well as put one there.
 */
const host = window as { LXMotion?: MotionPlayerApi };
/**
 * Several tests share this script, so nothing may change it in place. The first scene has a clip
 * and a point with a cue; the second has neither, but has a question and a picture whose cue must
 * also be found.
 */
const SAMPLE: ExplainerScript = {
  v: 1,
  title: 'Tides',
  lang: 'en',
  theme: 'sky',
  scenes: [
    {
      id: 'a',
      title: 'The moon pulls',
      narration: 'The moon pulls.',
      audio: 'a.mp3',
      points: [{ text: 'Up', cue: 'moon' }],
    },
    {
      id: 'b',
      check: { q: 'How often?', options: ['Once', { text: 'Twice', right: true }] },
      visual: { kind: 'diagram', svg: '<svg viewBox="0 0 9 9"><path d="M0 0h9"/></svg>', cue: 'x' },
    },
  ],
};

beforeEach(() => {
  // A player left by one test would otherwise be found by the next, and the case where there is
  // none could not be tried.
  host.LXMotion = undefined;
});
afterEach(async () => {
  // What is on the page goes first, while the replaced `fetch` still stands; the other order would
  // let a mounted component reach the real one.
  await cleanup();
  vi.unstubAllGlobals();
});

test('a player that can’t be had is asked for again, and everybody gets the same one', async () => {
  // With no player on the window the load fails. That failure must not be kept, or the calls below
  // would fail with it.
  await expect(loadMotionRuntime()).rejects.toThrow();
  host.LXMotion = { __v1: true } as MotionPlayerApi;
  // Two callers at once, only one of them with a stylesheet of its own: the wish for a stylesheet
  // must not lead to a second player.
  const [one, other] = await Promise.all([
    loadMotionRuntime({ extraStylesheets: ['data:text/css,'] }),
    loadMotionRuntime(),
  ]);
  expect(one).toBe(other);
  // Asking for the same stylesheet again must not add a second link to the page.
  await loadMotionRuntime({ extraStylesheets: ['data:text/css,'] });
  expect(document.querySelectorAll('link[href="data:text/css,"]')).toHaveLength(1);
});

test('a sample that isn’t one is refused, and can be read the next time', async () => {
  // One answer for each request, in this order: a bad status, a page, a script without scenes, a
  // good one. The capitals in the content type check that its case doesn't matter.
  const answers = [
    new Response('', { status: 500 }),
    new Response('<html>', { headers: { 'Content-Type': 'text/HTML' } }),
    Response.json({ scenes: [] }),
    Response.json(SAMPLE),
  ];
  const ask = vi.fn(async () => answers.shift()!);
  vi.stubGlobal('fetch', ask);
  await expect(loadSampleScript('heart')).rejects.toThrow('sample 500');
  await expect(loadSampleScript('heart')).rejects.toThrow('sample answered with a page');
  await expect(loadSampleScript('heart')).rejects.toThrow('sample has no scenes');
  // The second call gets the promise that the first one stored, so both give the same object. Five
  // calls thus make four requests: each failure removed its entry and asked again, the success did
  // not.
  expect(await loadSampleScript('heart')).toBe(await loadSampleScript('heart'));
  expect(ask).toHaveBeenCalledTimes(4);
});

test('a sample is translated as far as there are words, and keeps its cues only in English', () => {
  const words: Record<string, string> = {
    'motionSample.sea.scenes.0.title': 'Der Mond zieht',
    'motionSample.sea.title': '',
  };
  // A missing word comes back as its own key. `sampleScript` takes that as untranslated and leaves
  // the English text, as for the narration here.
  const t = (key: string) => words[key] ?? key;
  const options = { t, lang: 'de', id: 'sea', withAudio: false };
  const translated = sampleScript(SAMPLE, { ...options, english: false });
  expect(translated).toMatchObject({ title: 'Tides', lang: 'de', _kit3d: true });
  // The clip is gone because `withAudio` is false, and the point's cue because the text is no
  // longer English.
  expect(translated.scenes[0]).toEqual({
    id: 'a',
    title: 'Der Mond zieht',
    narration: 'The moon pulls.',
    points: [{ text: 'Up' }],
  });
  expect(translated.scenes[1]!.visual).not.toHaveProperty('cue');
  // `english` outweighs `lang`: although `de` is passed, the copy says `en`, and clips and cues
  // stay as they were.
  const english = sampleScript(SAMPLE, { ...options, english: true, withAudio: true });
  expect(english).toEqual({ ...SAMPLE, _kit3d: true });
  // There is no scene 7, and `scenes.0` is an object, not a text. The last two paths lead through
  // inherited properties, which `ownOf` doesn't follow, so nothing outside the script's own data
  // can be written.
  for (const path of ['scenes.7.title', 'scenes.0', 'scenes.0.constructor.name', '__proto__.title'])
    expect(writePath(translated, path, 'x'), path).toBe(false);
});

test('a page of an explainer plays what it was written from', () => {
  // Written into the page as it stands, this title would end a script element early and cut off
  // what follows.
  const given = {
    ...SAMPLE,
    title: 'Tides </script><b>',
    scenes: [{ ...SAMPLE.scenes[0]!, audioDur: 2 }, SAMPLE.scenes[1]!],
  };
  const page = new DOMParser().parseFromString(explainerPage(given), 'text/html');
  const root = page.querySelector('[data-lxm-root]')!;
  const { scenes, ...script } = scriptFromPage(root);
  expect(script).toEqual({ v: 1, title: 'Tides </script><b>', lang: 'en', theme: 'sky' });
  expect(scenes).toMatchObject(given.scenes);
  // Each text on a card is found in the data.
  for (const el of root.querySelectorAll('[data-lxm-text]')) el.textContent += '!';
  // Six texts can be edited in the scenes: a title, a narration and a point in the first, a
  // question and two options in the second. A lower count means that an edit on the card was not
  // read back.
  expect(JSON.stringify(scriptFromPage(root).scenes).match(/!/g)).toHaveLength(6);
  // A clip speaks the old words, so a narration that has been rewritten must come back without it.
  root.querySelector('[data-lxm-text$="narration"]')!.textContent = 'Other words.';
  expect(scriptFromPage(root).scenes[0]!.audio).toBeUndefined();
});

test('files are looked for in the explainer’s own folder only', async () => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    return new Response('x', { status: address.endsWith('gone.mp3') ? 404 : 200 });
  });
  // Two dots are refused wherever they stand, even inside a name such as `a..b`. `./../x` loses
  // its `./` first and is then caught by the same check.
  for (const outside of ['', '../a.mp3', 'a..b', '/etc/x', './../x'])
    expect(await explainerFileUrl('w/f', outside)).toBeNull();
  expect(await explainerFileUrl('w/f', 'https://a.test/x.mp3')).toBe('https://a.test/x.mp3');
  // Both spellings become the key `w/f/é 1.mp3`. The second call finds the first one's promise
  // while it is still pending, so they share one request and one address.
  const [one, other] = await Promise.all(['./é 1.mp3', 'é 1.mp3'].map((file) => explainerFileUrl('w/f', file)));
  expect(one).toMatch(/^blob:/);
  expect(other).toBe(one);
  // The list is exact, so it also shows that the refused paths and the whole address were never
  // fetched. The slashes between folders stay; only the parts are encoded.
  expect(asked).toEqual([expect.stringMatching(/\/media\/raw\/w\/f\/%C3%A9%201\.mp3$/)]);
  const film = { src: 'a.mp4', dur: 1, poster: 'gone.mp3' };
  const scenes = [
    { id: 'a', audio: 'gone.mp3', film },
    { id: 'b', film: { src: 'gone.mp3', dur: 1 } },
  ];
  // A missing clip or poster is dropped alone, and the scene plays on without it. A film without
  // its source goes altogether, poster or not.
  const played = await withClips({ ...SAMPLE, scenes }, 'w/f');
  expect(played.scenes).toEqual([
    { id: 'a', film: { src: expect.stringMatching(/^blob:/), dur: 1 } },
    { id: 'b' },
  ]);
});

test('a still shows one scene, with a picture in place of its film', () => {
  const stage = document.createElement('div');
  stage.innerHTML = `<div class="lxm-floor"></div><section class="lxm-scene" data-scene="a"><div class="lxm-film"><video poster="data:,"></video></div></section>
    <section class="lxm-scene" data-scene="b"><div class="lxm-film"><video></video></div></section>`;
  // Neither the stage nor the root has a layer of models, so `threeDStill` gives null and only the
  // film's picture is tried.
  const player = { stage, root: stage } as unknown as MotionPlayer;
  const still = (id: string) => cloneSceneFrame(player, id, 'night');
  // One scene and one picture make two: the other scene was left out, and the poster took the
  // video's place.
  expect(still('a').querySelectorAll('.lxm-scene, img.vlb-film-still')).toHaveLength(2);
  // This video has no poster, and the live one has no frame to draw yet, so it is removed and
  // nothing takes its place.
  expect(still('b').querySelectorAll('video, img, .lxm-floor')).toHaveLength(0);
  expect(still('a').dataset.theme).toBe('night');
});

test('the example plays silently in view, and goes on from there with sound', async () => {
  vi.stubGlobal('fetch', async () => Response.json(SAMPLE));
  const mounted: (MotionPlayer & { options: MountOptions })[] = [];
  const release = vi.fn();
  const mount = (place: Element, script: ExplainerScript, options: MountOptions = {}) => {
    const root = document.createElement('div');
    root.innerHTML = '<button data-lxm-control="voice"></button>';
    place.append(root);
    const player = {
      ready: Promise.resolve(),
      playing: false,
      t: 0,
      duration: 40,
      voice: true,
      scenes: [],
      script,
      root,
      options,
      play: () => {
        root.classList.add('has-played');
        player.playing = true;
      },
      pause: () => {
        player.playing = false;
      },
      seek: (seconds: number) => {
        player.t = seconds;
      },
      render: () => {},
      // It does nothing here. The milestones below can only arrive if the component puts its own
      // listener in this place.
      _emit: (_event: string, _extra?: object) => {},
    };
    // The voice changes only through the player's own button, so the test can tell muting from
    // pausing.
    root.querySelector('button')!.onclick = () => {
      player.voice = !player.voice;
    };
    mounted.push(player as never);
    return player as never;
  };
  host.LXMotion = { __v1: true, mount, releasePlayer: release } as unknown as MotionPlayerApi;
  const [onMilestone, onSound] = [vi.fn(), vi.fn(() => Promise.reject)];
  const screen = await render(<ExampleExplainer onMilestone={onMilestone} onSound={onSound} />);
  await vi.waitFor(() => expect(mounted[0]?.playing).toBe(true));
  expect(mounted[0]!.script.scenes.some(({ audio }) => audio)).toBe(false);
  // 10 reports nothing, 30 reports 25, and 40 and the second 30 add nothing new. The jump to 100
  // reports 100 alone, without the steps between.
  for (const pct of [10, 30, 40, 30, 100]) mounted[0]!._emit('watch', { pct });
  expect(onMilestone.mock.calls).toEqual([[25], [100]]);

  // An open dialog covers the example without scrolling it out of view, so it has to pause for
  // that too, and go on once the dialog is gone.
  const dialog = document.createElement('div');
  dialog.setAttribute('aria-modal', 'true');
  dialog.textContent = 'Over it';
  document.body.append(dialog);
  await vi.waitFor(() => expect(mounted[0]!.playing).toBe(false));
  dialog.remove();
  await vi.waitFor(() => expect(mounted[0]!.playing).toBe(true));

  // A place that no fresh player would have, so that finding it in the second one proves it was
  // carried over.
  mounted[0]!.t = 12.3;
  const button = screen.getByRole('button', { name: 'Watch with sound' });
  await button.click();
  await vi.waitFor(() => expect(mounted[1]?.playing).toBe(true));
  expect(mounted[1]).toMatchObject({
    t: 12.3,
    options: { lang: 'en', captions: true },
    script: { lang: 'en' },
  });
  // The silent player had no clips at all, so sound needs a second one, mounted from a copy that
  // keeps them.
  expect(mounted[1]!.script.scenes[0]!.audio).toBe('a.mp3');
  expect([onSound.mock.calls.length, release.mock.calls[0]?.[0]]).toEqual([1, mounted[0]]);
  await screen.getByRole('button', { name: 'Mute' }).click();
  expect([mounted[1]!.voice, mounted[1]!.playing]).toEqual([false, true]);
  await screen.getByRole('button', { name: 'Watch with sound' }).click();
  // Sound comes back in the same player: a third one would make this length 3.
  expect([mounted[1]!.voice, mounted.length]).toEqual([true, 2]);
});
