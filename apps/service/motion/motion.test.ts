/*
 * Checks how recorded speech, films and subtitles of explainers are tied to the exact words, voice
 * and version they were made from. Only the first test touches the disk: it shares a store in a
 * temporary folder, whose trash hook notes each name it is given. The other tests call plain
 * functions on small pages built as strings, and compare the keys, file names, page text or
 * subtitles that come back.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { narrationHash } from '#shared/motion/explainer/narration-hash.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { clipFile, keyOf, recordIn, withClips } from './explainer-record.ts';
import { pruneCopies } from './placed-copies.ts';
import { subtitles } from './subtitles.ts';

const root = mkdtempSync(join(tmpdir(), 'lx-copies-'));
const thrownAway: string[] = [];
const store = new LocalStore(root, {
  rules: { slug: 'harbour', shownDotNames: ['.chat'] },
  // Notes the bare name and deletes the file, so the test can tell a copy that went through the
  // trash from one that simply vanished.
  async moveToTrash(path) {
    thrownAway.push(basename(path));
    rmSync(path);
  },
});
afterAll(() => rmSync(root, { recursive: true, force: true }));

test('copies that any page of the workspace still shows are spared, and the others can be had back', async () => {
  for (const name of ['heart.0a1b2c3d.vtt', 'heart.0a1b2c3d.landscape.mp4', 'heart.ffffffff.vtt'])
    await store.write(`Aid/media/${name}`, 'x');
  await store.write('Aid/index.html', '<p>');
  // One page beside the pruned one, one in a folder below, one in another folder and one below the
  // dot folder, which the search for pages has to list separately.
  for (const other of [
    'Aid/other.html',
    'Aid/First/index.html',
    'Course/index.html',
    '.chat/ben/a/index.html',
  ]) {
    // The address is a full one, unlike the relative names on the page itself: the key between its
    // dots is enough to spare both copies, even the unnamed .vtt.
    await store.write(other, '<video src="/api/v1/media/raw/harbour/Aid/media/heart.0a1b2c3d.landscape.mp4">');
    expect([other, await pruneCopies(store, 'Aid/index.html', '0a1b2c3d')]).toEqual([other, 0]);
    // Without this the page would go on sparing the copies, and the next rounds would prove
    // nothing about their own page.
    await store.write(other, '<p>');
  }
  expect(await pruneCopies(store, 'Aid/index.html', '0a1b2c3d')).toBe(2);
  expect((await store.list('Aid/media')).map(({ name }) => name)).toEqual(['heart.ffffffff.vtt']);
  expect(thrownAway.sort()).toEqual(['heart.0a1b2c3d.landscape.mp4', 'heart.0a1b2c3d.vtt']);
});

test('editing marks make no other version of an explainer, other words do', () => {
  const page = (mark: string, word: string) => `<body><main data-lxm-root><h1${mark}>${word}</h1></main>`;
  const first = keyOf(page('', 'Salt'));
  expect(first).toMatch(/^[0-9a-f]{8}$/);
  expect(keyOf(page(' data-lumivex-ele-id="e1"', 'Salt'))).toBe(first);
  expect(keyOf(page('', 'Sand'))).not.toBe(first);
});

test('the same words in another voice lie in another file', () => {
  // The last voice is shaped like a path, and must not lead the file out of the media folder.
  const files = ['warm-female', 'warm-male', '../x'].map((voice) => clipFile('a', 'Salt melts ice.', voice));
  expect(new Set(files).size).toBe(3);
  for (const file of files) expect(file).toMatch(/^media\/a-[0-9a-f]+\.mp3$/);
});

test('a recording is put in only where its words still stand, and changes nothing else', () => {
  const page = (scenes: object[]) =>
    `<main data-lxm-root></main><script type="application/json" data-lxm-data>${JSON.stringify({ scenes })}</script>`;
  const [salt, sand] = ['Salt melts ice.', 'Sand does not.'];
  const clipOf = (id: string, words: string) => ({ for: narrationHash(words), src: `media/${id}.mp3`, dur: 2 });
  const clips = new Map([
    ['a', clipOf('a', salt)],
    ['b', clipOf('b', sand)],
  ]);
  // The narration has grown since the clip was made, so its hash differs from the clip's and the
  // scene must come back without one.
  const typed = { id: 'b', narration: `${sand} Why?`, headline: 'New' };
  const { html, spoken } = withClips(page([{ id: 'a', narration: salt }, typed]), clips, '');
  expect(spoken).toEqual(['a']);
  expect(recordIn(html)?.scenes).toEqual([{ id: 'a', narration: salt, clips: clipOf('a', salt) }, typed]);
  // Only the first "root" is replaced, the one in the main tag, which thus gains a voice other
  // than the one asked for.
  const otherVoice = page([{ id: 'a', narration: salt }]).replace('root', 'root data-lxm-voice="warm-male"');
  expect(withClips(otherVoice, clips, 'warm-female')).toEqual({ html: otherVoice, spoken: [] });
});

test('subtitles in both forms', () => {
  // 3661.25 seconds are 1 hour, 1 minute and 1.25 seconds, hence 01:01:01 and 250 thousandths.
  const phrases = [{ text: '5 < 6 & so on', start: 0.7, end: 3661.25 }];
  expect(subtitles(phrases, 'srt')).toBe('1\n00:00:00,700 --> 01:01:01,250\n5 < 6 & so on\n');
  expect(subtitles(phrases, 'vtt')).toContain('00:00:00.700 --> 01:01:01.250\n5 &lt; 6 &amp; so on');
});
