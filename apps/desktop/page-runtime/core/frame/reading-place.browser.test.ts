import { expect, test, vi } from 'vitest';
import { openFrame } from '../test-frame.ts';
import { installReadingPlace } from './reading-place.ts';

const line = (i: number) => `<p style="height: 90px; margin: 0">${i % 7 ? `Line ${i}` : 'The same'}</p>`;
const text = Array.from({ length: 200 }, (_, i) => line(i));
const seen = (words: string) =>
  [...document.querySelectorAll('p')].find((p) => p.textContent === words)!.getBoundingClientRect().top;

test('whoever comes back to a page reads on in the same line, also when something was put in above it', async () => {
  installReadingPlace();
  const { posted } = openFrame(text.join(''));
  scrollTo({ top: 9030, behavior: 'instant' });
  const place = await vi.waitUntil(() => posted('page:reading-at')[0]);
  const before = seen('Line 102');

  const { hear } = openFrame(`<p style="height: 4000px">New</p>${text.join('')}`);
  scrollTo({ top: 0, behavior: 'instant' });
  hear('page:read-on', place);
  expect(seen('Line 102')).toBe(before);
  // A picture above it comes later.
  document.querySelector('p')!.style.height = '4400px';
  await vi.waitFor(() => expect(seen('Line 102')).toBe(before));

  // Whoever writes already stays there.
  scrollTo({ top: 0, behavior: 'instant' });
  document.querySelector('p')!.dispatchEvent(new InputEvent('input', { bubbles: true }));
  hear('page:read-on', place);
  expect(scrollY).toBe(0);
});
