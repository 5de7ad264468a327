import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { NOW_ATTR, type PresentationElement, playDeck } from './deck-player.ts';

test('a deck is played without its hidden slides', async () => {
  const slide = (name: string, more = '') =>
    `<section data-lumivex-slide data-lumivex-canvas ${more}>${name}</section>`;
  document.body.innerHTML = `<div data-lumivex-presentation>${slide('A')}${slide('B', 'data-lx-skip')}${slide('C')}${slide('D')}</div><input>`;
  const stage = document.querySelector<PresentationElement>('[data-lumivex-presentation]')!;
  const player = playDeck(document, 1)!;
  const left: string[] = [];
  player.onLeave((type) => left.push(type));
  const shown = () =>
    `${document.querySelector(`[${NOW_ATTR}]`)!.textContent} ${document.querySelector('.lxp-counter-text')!.textContent}`;
  expect(shown()).toBe('C 2 / 3');
  expect([...document.querySelectorAll('section')].filter((el) => el.checkVisibility())).toHaveLength(1);
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  expect(shown()).toBe('D 3 / 3');
  await userEvent.keyboard('{Shift>} {/Shift}');
  expect(shown()).toBe('C 2 / 3');
  stage.__lxpGo!(0);
  stage.__lxpStep!(-1);
  expect(shown()).toBe('A 1 / 3');
  document.querySelector('input')!.focus();
  await userEvent.keyboard('{ArrowRight} {End}{Escape}');
  expect(shown()).toBe('A 1 / 3');
  expect(left).toEqual(['escape']);
});

test('a page without slides is left alone', () => {
  document.body.innerHTML = '<p>text</p>';
  expect(playDeck(document)).toBeNull();
});
