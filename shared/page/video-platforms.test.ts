/*
 * A host must match whole, whatever its letter case or leading www, and a path alone takes the
 * host of the given base.
 */
import { expect, test } from 'vitest';
import { isVideoPlatformUrl } from './video-platforms.ts';

test.each([
  ['https://www.YouTube.com/watch?v=1', true],
  ['https://youtu.be/1', true],
  ['https://www.youtube-nocookie.com/embed/1', true],
  ['//player.vimeo.com/video/1', true],
  ['https://youtube.com.example.org/1', false],
  ['/watch?v=1', false],
  ['http://[', false],
])('%s: %s', (address, isPlatform) => {
  expect(isVideoPlatformUrl(address, 'https://lumivex.example/app/')).toBe(isPlatform);
});
