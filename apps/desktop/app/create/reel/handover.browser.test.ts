import { afterEach, expect, test, vi } from 'vitest';
import { handOverDirections } from './handover.ts';

afterEach(() => {
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

const picker = (loaded: string) =>
  `<div data-testid="template-kit-picker"><div class="kd-dirs-live"><span class="kd-frame" data-loaded="${loaded}"></span></div></div>`;

test('the designs take the place of the search at once, and all marks of the movement go', async () => {
  document.body.innerHTML =
    '<div><section class="gss-card">Before</section><section data-testid="gen-stream-card-search"></section></div>';
  const before = document.querySelector<HTMLElement>('.gss-card')!;
  let name = '';
  const update = vi.fn(() => {
    name = before.style.getPropertyValue('view-transition-name');
    document.body.insertAdjacentHTML('beforeend', picker('1'));
  });
  expect(await handOverDirections(update)).toBe(true);
  expect(name).toBe('gs-prior-0');
  expect(document.querySelector('[data-handed]')).not.toBeNull();
  await expect.poll(() => document.documentElement.hasAttribute('data-lx-handover')).toBe(false);
  expect(before.style.getPropertyValue('view-transition-name')).toBe('');
});

test('designs that don’t draw are waited for no longer than the cap', async () => {
  const since = performance.now();
  await handOverDirections(() => document.body.insertAdjacentHTML('beforeend', picker('0')), 200);
  expect(performance.now() - since).toBeGreaterThan(195);
});

test('where the movement can’t begin, the caller goes on without it', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(document, 'startViewTransition').mockImplementation(() => {
    throw new Error('not now');
  });
  const update = vi.fn();
  expect(await handOverDirections(update)).toBe(false);
  expect(update).not.toHaveBeenCalled();
  expect(document.documentElement.hasAttribute('data-lx-handover')).toBe(false);
});
