/*
 * Edits are sent to the picture routes with a paint function that the test supplies, so the files
 * can hold plain words instead of images. Each test starts with a new folder of the same three
 * files, and their text shows afterwards which were written. Painting happens between reading the
 * picture and writing the result, so a paint function that renames, deletes or overwrites the file
 * stands for a change made at that very moment.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { LocalStore } from '../../workspace/local-store.ts';
import { RevisionConflict } from '../../workspace/write-fence.ts';
import { answerFrom, readCall } from '../api-call.ts';
import { type PaintRecipe, pictureRoutes } from './pictures.ts';

const RECIPE = {
  rotate: 90,
  flipH: false,
  flipV: false,
  crop: null,
  filter: 'none',
  texts: [],
  adjust: { brightness: 0, contrast: 0, saturation: 0, warmth: 0 },
};

let root: string;
let store: LocalStore;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-pictures-'));
  store = new LocalStore(root, { moveToTrash: async () => {} });
  for (const name of ['bay.JPG', 'bay (2).JPG', 'plan.html']) writeFileSync(join(root, name), 'before');
});
afterEach(() => rmSync(root, { recursive: true }));

const textOf = (name: string): string => readFileSync(join(root, name), 'utf8');

/**
 * The wish is spread last and so overrides the defaults; a key set to undefined is dropped by
 * JSON.stringify and missing from the request. Unless told otherwise, painting returns the name of
 * the media type as the bytes, so a written file reads 'image/jpeg'.
 */
function adjust(wish: object, paint: PaintRecipe = async (_, type) => Buffer.from(type)) {
  const routes = pictureRoutes(store, paint);
  const body = Buffer.from(
    JSON.stringify({ key: '~local/bay.JPG', recipe: RECIPE, saveAs: 'replace', ...wish }),
  );
  return answerFrom(routes, readCall({ method: 'POST', url: new URL('http://x/api/v1/images/adjust'), body }));
}

test('the copy of a copy takes the next free number', async () => {
  const answer = await adjust({ key: '~local/bay (2).JPG', saveAs: 'copy' });
  expect(JSON.parse(String(answer?.body))).toEqual({ key: '~local/bay (3).JPG' });
  expect(['bay (2).JPG', 'bay (3).JPG'].map(textOf)).toEqual(['before', 'image/jpeg']);
});

test.each([
  { key: '~local/plan.html' },
  { saveAs: undefined },
  { recipe: { ...RECIPE, size: { width: 1e6, height: 1 } } },
])('%o is refused, and nothing is written', async (wish) => {
  expect((await adjust(wish))?.status).toBe(400);
  // Reading the whole folder shows both that no file has changed and that none was added.
  expect(readdirSync(root).map(textOf)).toEqual(['before', 'before', 'before']);
});

test('a picture that changes while it is drawn is not written over', async () => {
  const paint: PaintRecipe = async (bytes) => {
    writeFileSync(join(root, 'bay.JPG'), "somebody else's");
    return bytes;
  };
  // The conflict comes out of answerFrom as a rejection, not as an answer with a status.
  await expect(adjust({}, paint)).rejects.toThrow(RevisionConflict);
  expect(textOf('bay.JPG')).toBe("somebody else's");
});

test('a picture that gets another name while it is drawn is there once', async () => {
  const answer = await adjust({}, async () => {
    await store.rename('bay.JPG', 'sea.JPG');
    return Buffer.from('drawn');
  });
  // The answer gives the new key, so whoever asked can go on with the file where it is now.
  expect(JSON.parse(String(answer?.body))).toEqual({ key: '~local/sea.JPG' });
  expect(readdirSync(root)).not.toContain('bay.JPG');
  expect(textOf('sea.JPG')).toBe('drawn');
});

test('a picture that is deleted while it is drawn stays away', async () => {
  const paint: PaintRecipe = async (bytes) => {
    rmSync(join(root, 'bay.JPG'));
    return bytes;
  };
  await expect(adjust({}, paint)).rejects.toThrow(RevisionConflict);
  expect(readdirSync(root)).not.toContain('bay.JPG');
});

test('what a picture was before it was edited can be had back from the trash', async () => {
  const inTrash: string[] = [];
  // This store takes the place of the one from beforeEach over the same folder; adjust looks the
  // variable up at each call and so uses it.
  store = new LocalStore(root, {
    async moveToTrash(path) {
      inTrash.push(readFileSync(path, 'utf8'));
      rmSync(path);
    },
  });
  // Only this edit asks to keep what was there. The second replaces 'cropped' without sending it
  // to the trash, so 'before' remains the one entry.
  await adjust({ keepVersion: true }, async () => Buffer.from('cropped'));
  await adjust({}, async () => Buffer.from('cropped, and brighter'));
  expect([textOf('bay.JPG'), inTrash]).toEqual(['cropped, and brighter', ['before']]);
  // The two are bay.JPG and bay (2).JPG: keeping the old picture leaves no further one beside
  // them.
  expect(readdirSync(root).filter((name) => name.endsWith('.JPG'))).toHaveLength(2);
});
