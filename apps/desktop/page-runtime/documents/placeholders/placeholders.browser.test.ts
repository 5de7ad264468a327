/*
 * Checks which placeholders count as unfilled, which media they want, and how the banner follows
 * them. Each test begins with openFrame and the markup it needs, then reads the result from the
 * global document. The banner test is one long run from two open placeholders to none, so its
 * later steps rest on the earlier ones. The last test supplies its own canvas functions to record
 * the order of calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { provideCanvas } from '../../core/neighbours/canvas.ts';
import { openFrame } from '../../core/test-frame.ts';
import {
  BANNER_ID,
  clearPlaceholderMarkerIfFilled,
  jumpToNextPlaceholder,
  refreshPlaceholderBanner,
} from './banner.ts';
import { listUnfilledPlaceholders, mediaPlaceholderKind } from './unfilled.ts';

const banner = () => document.getElementById(BANNER_ID);

// The banner test stops the clock; without this, a test after it would inherit the fake timers.
beforeEach(() => vi.useRealTimers());

// Differences in white space don't count as writing, but words added behind the original text do,
// even with the pencil still in front.
test.each([
  ['', true],
  ['✎ Your name', true],
  ['✎  Your\n name ', true],
  ['✎ Your name is Ada', false],
  ['Ada', false],
])('a placeholder for a name that reads %j is unfilled: %s', (text, isUnfilled) => {
  openFrame('<b data-lumivex-placeholder="text" data-lumivex-placeholder-text="✎ Your name"></b>');
  document.querySelector('b')!.textContent = text;
  expect(listUnfilledPlaceholders()).toHaveLength(isUnfilled ? 1 : 0);
});

test.each([
  [' MEDIA ', 'any'],
  ['Video', 'video'],
  ['photo', 'image'],
  ['text', null],
])('"%s" wants %s', (kind, wanted) => {
  openFrame(`<b data-lumivex-placeholder="${kind}"></b>`);
  expect(mediaPlaceholderKind(document.querySelector('b'))).toBe(wanted);
});

test('the banner counts, leads round, and goes once the last is filled', () => {
  const { posted } = openFrame(
    '<p class="a lumivex-placeholder" data-lumivex-placeholder="text">✎ One</p><p data-lumivex-placeholder="text"></p>',
  );
  vi.useFakeTimers();
  // Both elements are held from here on, since the list itself drops them once they are filled.
  const [one, two] = listUnfilledPlaceholders() as [HTMLElement, HTMLElement];
  const flashed = () => [one, two].map((el) => el.classList.contains('veskarune-placeholder-flash'));
  refreshPlaceholderBanner();
  expect(banner()!.textContent).toContain('2 items');
  // Each visit notes which element flashes, then lets 1500 ms pass so the flash is over before the
  // next. With two placeholders the third visit wraps round to index 0.
  const visits = [1, 2, 3].map(() => {
    jumpToNextPlaceholder();
    const now = flashed();
    vi.advanceTimersByTime(1500);
    return now.indexOf(true);
  });
  expect(visits).toEqual([0, 1, 0]);
  expect(flashed()).toEqual([false, false]);
  // The second paragraph had no class at first, so the flash must not leave an empty attribute
  // behind.
  expect(two.hasAttribute('class')).toBe(false);
  expect(posted('placeholder:count')).toEqual([{ count: 2 }, { count: 2 }, { count: 2 }]);

  one.textContent = 'Ada';
  two.textContent = 'Ben';
  clearPlaceholderMarkerIfFilled(one);
  clearPlaceholderMarkerIfFilled(two);
  expect(one.outerHTML).toBe('<p class="a">Ada</p>');
  expect(banner()!.textContent).toContain('All done');
  vi.advanceTimersByTime(1000);
  // One that comes back in the meantime keeps the banner.
  two.setAttribute('data-lumivex-placeholder', 'text');
  // Emptied and marked again 1000 ms after the last was filled, it counts once more, and the
  // banner has to outlast the next 5000 ms.
  two.textContent = '';
  refreshPlaceholderBanner();
  vi.advanceTimersByTime(5000);
  expect(banner()!.textContent).toContain('1 item');
  two.remove();
  expect(jumpToNextPlaceholder()).toBe(0);
  vi.advanceTimersByTime(2500);
  expect(banner()).toBeNull();
});

test('a placeholder on another slide brings its slide on stage', () => {
  openFrame('<p data-lumivex-placeholder="text"></p>');
  const calls: string[] = [];
  provideCanvas({
    // push returns the new length, so the comparison notes the call and answers true in one
    // expression.
    stagePartOf: (el) => calls.push(`stage ${el.localName}`) > 0,
    refreshDeckShell: () => void calls.push('refresh'),
  });
  jumpToNextPlaceholder();
  expect(calls).toEqual(['stage p', 'refresh']);
});
