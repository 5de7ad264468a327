/*
 * Feeds each way of beginning a film to videoFromFilesFor and compares the whole start that comes
 * back.
 */
import { expect, it } from 'vitest';
import { type VideoFromFilesContext, videoFromFilesFor } from './video-from-files.ts';

// A page brings its folder and itself: `w/a/deck.html` starts in `w/a`. `deck.html` has no parent,
// so folderPath is left out.
it.each<[VideoFromFilesContext | null, object]>([
  [null, { paths: [] }],
  [
    { kind: 'chat-build', threadId: 't' },
    { threadId: 't', paths: [] },
  ],
  [
    { kind: 'chat-send', threadId: 't', folderPath: 'w/a' },
    { threadId: 't', folderPath: 'w/a', paths: [] },
  ],
  [{ kind: 'chat-chip' }, { paths: [] }],
  [
    { kind: 'create', folderPath: 'w/a' },
    { folderPath: 'w/a', paths: [] },
  ],
  [
    { kind: 'block', pagePath: 'w/a/deck.html' },
    { folderPath: 'w/a', paths: ['w/a/deck.html'] },
  ],
  [{ kind: 'block', pagePath: 'deck.html' }, { paths: ['deck.html'] }],
])('a film begun by %j starts with %j', (context, start) => {
  expect(videoFromFilesFor(context)).toEqual(start);
});
