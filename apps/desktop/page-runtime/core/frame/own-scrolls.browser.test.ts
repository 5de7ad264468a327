import { afterEach, expect, test } from 'vitest';
import { __asInternal, onceScrolled } from './runtime-chrome.ts';

afterEach(() => {
  document.body.replaceChildren();
  scrollTo(0, 0);
});

const scrolled = () => new Promise((done) => document.addEventListener('scrollend', done, { once: true }));

test('only the person’s scrolling counts, and whatever scrolls inside the page', async () => {
  document.body.innerHTML =
    '<div style="height:50px;overflow:auto"><p style="height:99px">x</p></div><p style="height:9999px">y</p>';
  let heard = 0;
  const hear = () => void heard++;
  onceScrolled(hear);
  const end = scrolled();
  __asInternal(() => scrollTo({ top: 900, behavior: 'smooth' }));
  await end;
  expect(heard).toBe(0);
  scrollTo(0, 50);
  await scrolled();
  scrollTo(0, 90);
  await scrolled();
  expect(heard).toBe(1);
  onceScrolled(hear);
  __asInternal(() => document.querySelector('div')!.scrollTo(0, 20));
  await expect.poll(() => heard).toBe(2);
});
