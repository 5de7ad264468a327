/*
 * Checks the parts of film making that need no browser, thread or voice: the verdict on a probe's
 * record, the timing of scenes, the captions track, the matching of clicks and marks to phrases,
 * and the choice of a voice. Small factories supply complete slides and scenes, and each test
 * overrides only what it is about. Timings are worked out in frames for the 1080p profile, with 30
 * frames and 48,000 samples a second, so one frame is 1,600 samples.
 */
import { expect, test } from 'vitest';
import type { InventorySlide } from '#shared/motion/video/inventory.ts';
import { VIDEO_PROFILE_1080P } from '#shared/motion/video/timeline.ts';
import { validateTimeline } from '../plan/check-timeline.ts';
import { DEVICE_LIMITS, voiceFor } from '../voices.ts';
import { AT_ONCE, buildTimeline, type FilmScene } from './build-timeline.ts';
import { captionsTrack } from './captions.ts';
import { authoredClicks, slideBuilds, spokenItems } from './scene-builds.ts';
import { verifyProbe } from './verify-probe.ts';

/**
 * Describes 300 frames at 30 a second, which is 10 seconds. The cases below change single fields
 * of it.
 */
const video = {
  codec_type: 'video',
  codec_name: 'h264',
  width: 1920,
  height: 1080,
  pix_fmt: 'yuv420p',
  r_frame_rate: '30/1',
  nb_frames: '300',
  duration: '10',
};
const audio = { codec_type: 'audio', codec_name: 'aac', duration: '10' };

// Each case lists the exact problems in their order. The pairs fix the tolerances from both sides:
// 299 frames pass and 302 don't, and sound that ends at 9.96 seconds passes while 9.94 is too
// early.
test.each<[string, object[] | string, string[]]>([
  ['a film as it was to be', [video, audio], []],
  [
    'one frame less, tagged, its sound 40 ms short',
    [
      { ...video, nb_frames: 299, color_space: 'bt709' },
      { ...audio, duration: '9.96' },
    ],
    [],
  ],
  ['text', 'no json', ['probe unreadable']],
  ['nothing', [], ['no video stream']],
  ['sound alone', [audio], ['no video stream']],
  ['no sound', [video], ['no audio stream']],
  ['a sound that ends early', [video, { ...audio, duration: '9.94' }], ['audio ends early (9.94)']],
  ['another rate', [{ ...video, r_frame_rate: '30000/1001' }, audio], ['frame rate 30000/1001']],
  ['a rate of nothing', [{ ...video, r_frame_rate: '30/0' }, audio], ['frame rate 30/0']],
  [
    'everything else',
    [
      {
        ...video,
        codec_name: 'vp9',
        width: 1280,
        height: 720,
        pix_fmt: 'yuvj420p',
        color_space: 'bt601',
        nb_frames: '302',
        duration: '10.1',
      },
      { ...audio, codec_name: 'opus' },
    ],
    [
      'video codec vp9',
      'size 1280x720',
      'pixel format yuvj420p',
      'colour space bt601',
      'frames 302 ≠ 300',
      'video duration 10.1',
      'audio codec opus',
    ],
  ],
])('the probe of %s', (_name, streams, problems) => {
  // A string goes in as it is, to try a record that isn't JSON.
  const record =
    typeof streams === 'string' ? streams : JSON.stringify({ streams, format: { duration: '10' } });
  expect(verifyProbe(record, { width: 1920, height: 1080, fps: 30, frames: 300 })).toEqual(problems);
});

/**
 * The length is in samples, so 1.01 seconds are 48,480 samples or 30.3 frames, which the timeline
 * rounds up to 31.
 */
const said = (seconds: number) => ({ text: 'words', samples: seconds * 48_000, clip: 0 });
const scene = (more: Partial<FilmScene>): FilmScene => {
  return { id: 'c1', open: { cmd: 'deck-open', slide: 0 }, opening: AT_ONCE, parts: [], clicks: [], ...more };
};

test('each click is in the frame in which its phrase begins, and those of one phrase follow each other', () => {
  const click = (phrase: number, ms = 600) => ({ phrase, ms, sounds: [{ id: 'pop' as const, atMs: 100 }] });
  const film = buildTimeline(
    [
      scene({
        opening: { ms: 400, sounds: [] },
        parts: [said(1.01), { pause: 2 }, said(2)],
        clicks: [click(0), click(1), click(1)],
      }),
      scene({ id: 'c2', clicks: [click(0), click(0)] }),
      scene({ id: 'c3' }),
    ],
    VIDEO_PROFILE_1080P,
  );
  const [first, second, third] = film.timeline.scenes;
  // 12 frames of transition, 15 before the words; 31 of words, 9 and 60 of silence.
  expect(film.clips.map(({ start }) => start / 1600)).toEqual([27, 127]);
  // The second phrase begins at 27 + 31 + 9 + 60 = 127. Its first click takes 600 ms, or 18
  // frames, so the other click of that phrase follows at 145.
  expect(first!.events.map(({ frame }) => frame)).toEqual([0, 27, 127, 145]);
  expect(first!.endFrame).toBe(127 + 60 + 24);
  // Nobody speaks: one after the other, a second apart.
  expect(second!.events.map(({ frame }) => frame - second!.startFrame)).toEqual([0, 15, 63]);
  // A scene with neither words nor clicks still stands for three seconds.
  expect(third!.endFrame - third!.startFrame).toBe(90);
  // The opening, the one click of the first phrase, the two of the second and the two of the
  // silent scene.
  expect(film.timeline.movingFrames).toBe(12 + 18 + 36 + 36);
  // The click's sound comes 100 ms after the click itself, which is 4,800 samples.
  expect(film.sounds[0]).toEqual({ id: 'pop', start: 27 * 1600 + 4800 });
  expect(validateTimeline(film.timeline, DEVICE_LIMITS)).toEqual([]);
});

test('captions hold what is said and nothing that a player would read as its own', () => {
  // Frame 110,415 is 3,680.5 seconds, which carries into hours, minutes and milliseconds. The
  // blank line and the arrow would otherwise end the caption or pass for a timing line.
  const cues = [{ sceneId: 'c1', text: 'A <b> & \n\n c --> d', startFrame: 15, endFrame: 110_415 }];
  expect(captionsTrack(cues, 30)).toBe(
    'WEBVTT\n\n1\n00:00:00.500 --> 01:01:20.500\nA &lt;b&gt; &amp; c --&gt; d\n',
  );
});

const rect = { x: 0, y: 0, w: 0.4, h: 0.4 };
const slide = (more: Partial<InventorySlide>): InventorySlide => {
  return { index: 0, title: '', boxes: [], groups: [], skipped: false, notes: '', ...more };
};
const list = (id: string, ...texts: string[]) => ({
  id,
  text: texts.join(' '),
  rect,
  animated: false,
  items: texts.map((text) => ({ id: `${id}-${text}`, kind: 'list-item' as const, text, rect })),
});

test('of two lists that are spoken of by turns, the later one stands still', () => {
  const boxes = [list('left', 'red apples', 'green pears'), list('right', 'white bread', 'yellow cheese')];
  const phrases = (...words: string[]) => words.map((word) => `Here are ${word}.`);
  const builds = (...words: string[]) =>
    slideBuilds(slide({ boxes }), undefined, phrases(...words)).map(({ boxId }) => boxId);
  expect(builds('red apples', 'green pears', 'white bread', 'yellow cheese')).toEqual(['left', 'right']);
  // The right list is spoken of first, and the left one begins before it is done, so only the
  // right one is built up.
  expect(builds('white bread', 'red apples', 'yellow cheese', 'green pears')).toEqual(['right']);
  // A box that the author has already animated gets no builds of its own.
  const animated = slide({ boxes: [{ ...boxes[0]!, animated: true }] });
  expect(slideBuilds(animated, undefined, phrases('red apples', 'green pears'))).toEqual([]);
});

test('the author’s own clicks go with the phrases that speak of them, and all of them are played', () => {
  const boxes = [list('left', 'red apples', 'green pears')];
  const plays = {
    transition: null,
    byItself: null,
    clicks: [
      { ms: 100, sounds: [] },
      { ms: 200, sounds: [] },
    ],
  };
  const own = slide({ boxes, plays, groups: [['left-red apples'], ['left-green pears']] });
  const phrases = ['Welcome.', 'We have red apples.', 'And now something else.', 'We have green pears.'];
  // Each click goes to the phrase that names its box, at places 1 and 3; the phrases between them
  // get none.
  expect(authoredClicks(own, phrases).map(({ phrase, ms }) => [phrase, ms])).toEqual([
    [1, 100],
    [3, 200],
  ]);
  // Without any phrases to go with, no click may be lost.
  expect(authoredClicks(own, [])).toHaveLength(2);
});

test('in a part of a page, the paragraph that is read is marked', () => {
  const item = (id: string, text: string, y: number) => {
    return { id, kind: 'paragraph' as const, text, rect: { x: 0, y, w: 100, h: 10 } };
  };
  const items = [
    item('a', 'Red apples are sweet', 0),
    item('b', 'Green pears are soft', 20),
    item('c', 'Red apples', 90),
  ];
  // Reaches down to 50, so paragraph c at 90 lies outside and can't be marked, though its words
  // are in the first phrase.
  const part = { x: 0, y: 0, w: 100, h: 50 };
  const phrases = ['Red apples are sweet.', 'Hello.', 'Green pears are soft.'];
  const marks = spokenItems(items, part, phrases);
  expect(marks).toEqual(['a', null, 'b']);
  const film = buildTimeline([scene({ parts: phrases.map(() => said(1)), marks })], VIDEO_PROFILE_1080P);
  // The first event opens the scene and is left out here. The null mark for the second phrase has
  // to take the highlight away.
  const [, ...told] = film.timeline.scenes[0]!.events;
  expect(told.map(({ command }) => command.cmd)).toEqual(['highlight', 'unhighlight', 'highlight']);
});

// Regional tags come down to their language, with a hyphen or an underscore. A language's full
// name isn't a tag, and constructor, which plain objects inherit, must not pass for a role.
test.each([
  ['en-GB', 'man-1', 'en'],
  ['fil', 'woman-2', 'fil'],
  ['pt_BR', 'woman-1', 'pt'],
  ['english', 'man-1', undefined],
  ['en', 'constructor', undefined],
])('%s spoken by %s is %s', (lang, role, spoken) => {
  expect(voiceFor(lang, role, { family: 'f' })?.lang).toBe(spoken);
});
