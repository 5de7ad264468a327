/*
 * Checks which artifacts of a chat get a picture taken and what a tile shows meanwhile. Both
 * follow from the kind, the type and the paths of an artifact, so the cases vary just these.
 */
import { expect, test } from 'vitest';
import {
  CHAT_THUMBS_PER_RUN,
  chatThumbPath,
  chatThumbsToCapture,
  chatTilePicture,
  type PicturedArtifact,
} from './to-capture.ts';

const page = (id: string, more: Partial<PicturedArtifact> = {}): PicturedArtifact => ({
  id,
  kind: 'page',
  mimeType: 'text/html',
  path: `w/${id}`,
  openPath: `w/${id}/index.html`,
  thumbnailUrl: null,
  ...more,
});
const file = (path: string, mimeType = '') => page('f', { kind: 'file', path, mimeType, openPath: null });

test('pictures are taken of the newest pages first, each once', () => {
  const pages = Array.from({ length: 30 }, (_, index) => page(`p${index}`));
  const thread = [
    ...pages,
    page('twin', { openPath: 'w/p29/index.html' }),
    page('has', { thumbnailUrl: '/thumb' }),
    page('build', { build: { step: 'outline' } }),
    page('busy'),
    file('w/notes.md'),
  ];
  // What was attempted is known by its path, what is being built by its id.
  const choice = { attempted: new Set(['w/p28/index.html']), building: new Set(['busy']) };
  const chosen = chatThumbsToCapture(thread, choice);
  // The newest stand last in the thread. The twin shares the path of p29 and counts once, p28 was
  // attempted, and the last four do not qualify, which leaves 29, 27, 26 and so on up to the
  // limit.
  expect(chosen).toEqual([29, 27, 26, 25, 24, 23].map((index) => `w/p${index}/index.html`));
  expect(chosen).toHaveLength(CHAT_THUMBS_PER_RUN);
  expect(chatThumbsToCapture(thread, { ...choice, max: 1 })).toEqual(['w/p29/index.html']);
});

// After the name and the artifact come the path to capture and the path of a file that is itself
// the picture.
test.each([
  ['a built page', page('a'), 'w/a/index.html', null],
  ['a page that is a file', page('a', { path: 'w/a.html', openPath: null }), 'w/a.html', null],
  ['a build of pictures only', page('a', { openPath: 'w/a/one.png' }), null, 'w/a/one.png'],
  ['a build without a page yet', page('a', { openPath: null }), null, null],
  ['a written page', file('w/a.html', 'text/html'), 'w/a.html', null],
  ['a picture', file('w/a', 'image/png'), null, 'w/a'],
  ['an attached page', page('a', { kind: 'upload', path: 'w/a.html', openPath: null }), null, null],
])('%s', (_, artifact, capturable, shown) => {
  expect(chatThumbPath(artifact)).toBe(capturable);
  expect(chatTilePicture(artifact)).toEqual(shown && { kind: 'file', path: shown });
  // A thumbnail goes before the artifact's own file, even where that is a picture.
  expect(chatTilePicture({ ...artifact, thumbnailUrl: '/t' })).toEqual({ kind: 'thumbnail', url: '/t' });
});
