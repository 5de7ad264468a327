import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { partsAt } from '#shared/motion/dom/away-parts.ts';
import { EMBED_RUNTIME_ATTR } from '#shared/page/editor-marks.ts';
import { NOW_ATTR, type PresentationElement, playDeck } from './deck-player.ts';
import { hushMedia, playOwnMedia } from './left-media.ts';
import { type MovingSlide, playerFor } from './slide-motion.ts';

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

  // After a click on something on a slide, the keys that it doesn't need still turn the slides.
  const parts = '<button type="button"></button><a href="#more"></a><video controls tabindex="0"></video>';
  stage.querySelector('section')!.insertAdjacentHTML('beforeend', parts);
  const turnsAt = async (selector: string, key: string) => {
    player.go(0);
    stage.querySelector<HTMLElement>(selector)!.focus();
    await userEvent.keyboard(`{${key}}`);
    return shown() !== 'A 1 / 3';
  };
  expect(await turnsAt('button', 'ArrowRight')).toBe(true);
  expect(await turnsAt('a', 'PageDown')).toBe(true);
  expect(await turnsAt('button', 'Enter')).toBe(false);
  expect(await turnsAt('video', 'ArrowRight')).toBe(false);
  expect(await turnsAt('video', 'PageDown')).toBe(true);
});

test('what plays on a slide ends with it, and only what plays by itself begins again', () => {
  const calls: string[] = [];
  for (const name of ['play', 'pause'] as const) {
    vi.spyOn(HTMLMediaElement.prototype, name).mockImplementation(async function (this: HTMLMediaElement) {
      calls.push(`${name} ${this.id}`);
    });
  }
  const film = (id: string, more = '') => `<video id="${id}" ${more}></video>`;
  document.body.innerHTML = `<div data-lumivex-presentation><section data-lumivex-slide>${film('talk')}${film('waves', 'autoplay muted')}</section><section data-lumivex-slide>${film('end', 'autoplay')}</section></div>`;
  const player = playDeck(document)!;
  expect(calls.splice(0)).toEqual(['pause end']);
  player.go(1);
  player.go(0);
  expect(calls).toEqual(['pause talk', 'pause waves', 'play end', 'pause end', 'play waves']);
  vi.restoreAllMocks();

  document.body.innerHTML = '<div></div>';
  const slide = document.querySelector('div')!;
  const loaded: string[] = [];
  const replace = (to: string) => void loaded.push(to.slice(-14));
  const address = 'https://www.youtube.com/embed/abc?autoplay=1';
  for (const [src, more] of [
    [address],
    [address, EMBED_RUNTIME_ATTR],
    ['https://x.test/?autoplay=1'],
  ] as const) {
    const frame = document.createElement('iframe');
    Object.defineProperty(frame, 'contentWindow', { value: { location: { replace } } });
    if (more) frame.setAttribute(more, '');
    frame.loading = 'lazy';
    frame.src = src;
    slide.append(frame);
  }
  const written = slide.innerHTML;
  hushMedia(slide);
  expect(loaded.splice(0)).toEqual(['abc?autoplay=0', 'abc?autoplay=0']);
  playOwnMedia(slide);
  expect(loaded).toEqual(['abc?autoplay=1']);
  expect(slide.innerHTML).toBe(written);
});

test('a finger turns the slides, and moves along a film’s time line without turning them', () => {
  document.body.innerHTML = `<div data-lumivex-presentation><section data-lumivex-slide>1
    <video controls style="position:fixed;inset:0 auto auto 0;width:300px;height:200px"></video></section><section data-lumivex-slide>2</section></div>`;
  const player = playDeck(document)!;
  const film = document.querySelector('video')!;
  const swipeAt = (clientY: number) => {
    const at = (clientX: number) => new Touch({ identifier: 1, target: film, clientX, clientY });
    film.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches: [at(200)] }));
    film.dispatchEvent(new TouchEvent('touchend', { bubbles: true, changedTouches: [at(100)] }));
    return player.counter();
  };
  expect(swipeAt(180)).toBe('1 / 2');
  expect(swipeAt(60)).toBe('2 / 2');
});

test('a page without slides is left alone', () => {
  document.body.innerHTML = '<p>text</p>';
  expect(playDeck(document)).toBeNull();
});

test('each step shows the next build, and a step back takes it away', async () => {
  document.body.innerHTML = `<div data-lumivex-presentation>
    <section data-lumivex-slide><h2 data-lumivex-box data-lx-anim="fade-in with 100ms #0">Title</h2>
      <div data-lumivex-box data-lx-anim="fade-in click 100ms by-paragraph #1; fade-out click 100ms"><p>a</p><p>b</p></div>
      <p data-lumivex-box data-lx-anim="count-up click 100ms #2">1,200 boats</p></section>
    <section data-lumivex-slide data-lx-transition="morph 100ms"><h2 data-lumivex-box>Title</h2></section></div>`;
  const stage = document.querySelector<PresentationElement>('[data-lumivex-presentation]')!;
  const written = stage.innerHTML;
  const player = playDeck(document)!;
  const shown = () =>
    [...document.querySelectorAll('[data-lxp-now] :is(h2, p)')]
      .filter((el) => el.checkVisibility({ visibilityProperty: true }))
      .map((el) => el.textContent[0])
      .join('');
  const copy = stage.querySelector('section')!.cloneNode(true) as Element;
  const away = () => partsAt(copy, player.away()).map((part) => part.textContent);
  expect(away()).toEqual(['ab', '1,200 boats']);
  const seen = [shown()];
  for (const way of [1, 1, 1, 1, -1, -1, -1, 1, 1, 1, 1, -1]) {
    stage.__lxpStep!(way);
    seen.push(shown());
  }
  expect(seen.join(' ')).toBe('T Ta Tab Tab0 Tab1 Tab1 Tab Ta Tab Tab0 Tab1 T T1');
  expect(player.counter()).toBe('1 / 2');
  stage.__lxpStep!(1);
  expect(document.querySelector('[data-lxp-ghost]')).not.toBeNull();
  await expect.poll(() => document.querySelector('[data-lxp-ghost]')).toBeNull();
  stage.__lxpStep!(-1);
  const marks = / (?:style|data-lxp-[a-z]+)=""/g;
  expect(stage.innerHTML.replace(marks, '')).toBe(written);
});

test('whoever moves the time of its animations by hand can play a whole slide', async () => {
  document.body.innerHTML = `<div data-lumivex-presentation><section data-lumivex-slide>
    <p data-lumivex-box style="scale:-1 1" data-lx-anim="count-up click 2s; grow after 2s">40 of 1,250.5</p></section></div>`;
  playDeck(document);
  const slide = document.querySelector<MovingSlide>('section')!;
  const motion = playerFor(slide, true);
  motion.play(0);
  const seek = (time: number) => {
    for (const animation of document.getAnimations()) {
      animation.pause();
      animation.currentTime = Math.min(time, Number(animation.effect!.getComputedTiming().endTime));
    }
  };
  seek(0);
  await expect.poll(() => slide.textContent.trim()).toBe('0 of 0.0');
  expect(motion.running).toBe(true);
  seek(4000);
  await expect.poll(() => motion.running).toBe(false);
  expect(slide.textContent.trim()).toBe('40 of 1,250.5');
  expect(getComputedStyle(slide.querySelector('p')!).scale).toBe('-1.15 1.15');
});
