import { expect, test } from 'vitest';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { fileBeside } from './file-beside.ts';

const store = new LocalStore('/nowhere', { moveToTrash: async () => {} });

test.each([
  ['Aid/index.html', 'media/a.mp3', 'Aid/media/a.mp3'],
  ['index.html', 'media/a.mp3', 'media/a.mp3'],
  ['Aid/index.html', 'media/../../../../tmp/a.mp3', null],
  ['Aid/index.html', '/etc/passwd', null],
  ['index.html', '.lumivex/keys.json', null],
  ['index.html', 'media\\..\\..\\a.mp3', null],
])('%s names %s beside itself: %s', (page, file, place) => {
  if (place) expect(fileBeside(store, page, file)).toBe(place);
  else expect(() => fileBeside(store, page, file)).toThrow();
});
