/*
 * Plays small scripts in a real page and checks what comes out in the document and in the player's
 * time. Most tests go through `shown`, which mounts a film on the body, and the hook after each
 * test releases it. Drawing is checked by calling `render` with chosen times, and playing by
 * polling the player's time or by handing it made-up frame times. The last test mounts nothing: it
 * reads a script back out of a page's cards.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import { scriptFromPage } from '#shared/motion/explainer/dom/script-from-page.ts';
import { narrationHash } from '#shared/motion/explainer/narration-hash.ts';
import type { ExplainerScene, ExplainerScript } from '#shared/motion/explainer/script.ts';
import { MOTION_SOUND_RATE, wavBytes } from '#shared/motion/sound/wav.ts';
import { mount, releasePlayer } from './player.ts';

/**
 * Set by `shown` and cleared after each test, so a test may mount one film without cleaning up
 * itself.
 */
let player: ReturnType<typeof mount> | undefined;
// Releasing takes the player's root out of the body. Without it the selectors here, which search
// the whole document, would also find the scenes of the test before.
afterEach(() => {
  if (player) releasePlayer(player);
  player = undefined;
});

/**
 * Scenes get the ids s0, s1 and so on unless they bring their own. Render mode is the default, and
 * in it `play` does nothing, so a test that plays has to pass false.
 */
function shown(scenes: Partial<ExplainerScene>[], more: Partial<ExplainerScript> = {}, renderMode = true) {
  const script = { v: 1, title: 'Film', lang: 'en', theme: 'paper', ...more } as ExplainerScript;
  script.scenes = scenes.map((scene, index) => ({ id: `s${index}`, ...scene }));
  player = mount(document.body, script, { renderMode });
  return player;
}
const texts = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map((el) => el.textContent);

test('nothing that a script holds runs or loads', () => {
  const evil = '<img src=x onerror="window.ran=1">';
  shown([
    {
      title: evil,
      points: [evil, { text: evil }],
      visual: {
        kind: 'diagram',
        svg: `<svg viewBox="0 0 9 9"><g onclick="x()"><image href="http://x.test/a.png"/><path d="M0 0h9"/></g></svg>`,
      },
      beats: [{ do: 'label', text: evil }],
    },
    {
      layout: 'constructor',
      title: 'Plain',
      visual: { kind: 'icon', icon: 'toString' },
      film: { src: 'javascript:alert(1)', dur: 1 },
    },
    { check: { q: evil, options: [evil] } },
  ]);
  expect(
    document.querySelectorAll('.lxm-player img, .lxm-player image, .lxm-player [onclick], .lxm-player video'),
  ).toHaveLength(0);
  expect(texts('.lxm-points li')[0]).toBe(evil);
  expect((window as { ran?: number }).ran).toBeUndefined();
});

test('any moment is drawn from its time alone', () => {
  const { render, scenes } = shown([
    { title: 'One' },
    { title: 'Two', transition: 'slide' },
    { title: 'Three' },
  ]);
  // Compares the markup of whatever is visible on the stage, inline styles included, so a leftover
  // style from another moment would show up.
  const look = (seconds: number) => {
    render(seconds);
    return [...document.querySelectorAll('.lxm-stage > :not([hidden])')].map((el) => el.outerHTML);
  };
  // A change lasts 0.75 seconds, so 0.3 is 40% of the way through and both scenes must be visible.
  const during = scenes[1]!.start + 0.3;
  const first = look(during);
  expect(document.querySelectorAll('.lxm-scene:not([hidden])')).toHaveLength(2);
  look(scenes[2]!.start + 2);
  expect(document.querySelectorAll('.lxm-scene:not([hidden])')).toHaveLength(1);
  expect(look(during)).toEqual(first);
});

test('the film goes on by the recorded voice, and waits at a question until it is answered', async () => {
  // Samples at the given rate, so rate times 0.4 is 0.4 seconds of sound, the same as `audioDur`
  // below.
  const silence = wavBytes({ rate: MOTION_SOUND_RATE, data: new Float32Array(MOTION_SOUND_RATE * 0.4) });
  const audio = `data:audio/wav;base64,${bytesToB64(silence)}`;
  const playing = shown(
    [
      { narration: 'Short.', audio, audioDur: 0.4, hold: 0 },
      { check: { q: 'Why?', options: ['So', 'No'], right: 0 }, narration: 'Why', hold: 0 },
    ],
    {},
    false,
  );
  // This only mutes the clip. It still plays, and still serves as the clock.
  playing.voice = false;
  await playing.ready;
  playing.play();
  await expect.poll(() => playing.t).toBeGreaterThan(playing.scenes[1]!.start + 0.8);
  const asks = playing.scenes[1]!;
  // The same sum from which the player reckons the moment to stop and ask: 0.4 seconds after the
  // words end.
  await expect.poll(() => playing.t).toBeGreaterThanOrEqual(asks.start + asks.lead + asks.speech + 0.4);
  const waiting = playing.t;
  // Many frames pass in 300 ms, so a time that is exactly equal shows that the film stands still.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(playing.t).toBe(waiting);
  // The film goes on 1.5 seconds after the click, not at once, hence the polling below.
  document.querySelector<HTMLButtonElement>('.lxm-answers button')!.click();
  expect(document.querySelector('.lxm-answers .is-right')!.textContent).toBe('So');
  await expect.poll(() => playing.playing).toBe(false);
  expect(playing.t).toBe(playing.duration);
});

test('who comes back to the window goes on where they stopped watching', () => {
  const frames: FrameRequestCallback[] = [];
  // Frames are collected instead of run. `push` returns the new length, which serves as the
  // frame's id.
  const browser = vi.spyOn(window, 'requestAnimationFrame').mockImplementation((draw) => frames.push(draw));
  const playing = shown([{ title: 'One' }, { title: 'Two' }, { title: 'Three' }], {}, false);
  playing.play();
  const began = performance.now();
  // Runs the newest frame as if it came this long after the start. The player then asks for its
  // next frame, which the following call takes.
  const drawAfter = (ms: number) => {
    frames.pop()!(began + ms);
    return playing.t;
  };
  const seen = drawAfter(500);
  expect(seen).toBeGreaterThan(0.3);
  // A gap of 59.5 seconds counts as unseen and adds nothing. The next frame comes 500 ms later and
  // adds its half second as usual.
  expect(drawAfter(60_000)).toBe(seen);
  expect(drawAfter(60_500)).toBeCloseTo(seen + 0.5);
  browser.mockRestore();
});

test('a page plays in the order of its cards, with its texts as they are now and only the clips that still fit', () => {
  // A clip carries the hash of the words it was recorded for, which is how a changed text is told
  // from an unchanged one.
  const clip = (words: string) => ({ for: narrationHash(words), src: 'a.mp3', dur: 2 });
  const data = {
    title: 'Old',
    theme: 'night',
    scenes: [
      { id: 'a', title: 'A', narration: 'Said once.', clips: clip('Said once.') },
      { id: 'b', title: 'B', narration: 'Said once.', clips: clip('Said once.') },
    ],
  };
  const root = document.createElement('main');
  root.setAttribute('data-lxm-root', '');
  root.innerHTML = `<script type="application/json" data-lxm-data>${JSON.stringify(data)}</script>
    <h1 data-lxm-text="title">New</h1><p data-lxm-text="__proto__.x">x</p><ol class="lxm-sb">
    <li data-lxm-scene="b"><p data-lxm-text="scenes.1.narration">Said anew.</p></li><li data-lxm-scene="a"></li></ol>`;
  // The cards stand as b, a while the data holds a, b. The path `scenes.1` counts in the data, so
  // the new words belong to b, whose clip no longer fits.
  const script = scriptFromPage(root);
  expect(script).toMatchObject({ title: 'New', theme: 'night' });
  expect(script.scenes.map(({ id, narration, audio }) => [id, narration, audio])).toEqual([
    ['b', 'Said anew.', undefined],
    ['a', 'Said once.', 'a.mp3'],
  ]);
  root.setAttribute('data-lxm-narration', 'off');
  expect(scriptFromPage(root).scenes[1]?.audio).toBeUndefined();
});
