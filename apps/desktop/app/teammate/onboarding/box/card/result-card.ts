// The result: the deck is leafed to its card, the card rises, and its picture flies forward out of the box. Back in the
// box, the card goes down into its place.
import { clamp, easeOut, lerp, sstep } from '../motion/curves.ts';
import type { Spring } from '../motion/spring.ts';
import type { BoxStage } from '../stage/box-stage.ts';
import { leanOf, type Rect } from '../stage/geometry.ts';
import { P_CLOSED } from '../stage/pointer-hand.ts';
import type { CardView } from '../stage/stage-parts.ts';
import { type HeroPlace, placeHero } from './place-hero.ts';
import { inkWords } from './tell-details.ts';

const SUNK_BEHIND = 0.82;
const SEEN_AROUND = 7;
const LANDS_AT = 0.93;
const SCRUB_MS = 900;

interface Hero extends HeroPlace {
  id: string | null;
  landed: boolean;
  frames: number;
  /** Where the middle of its picture begins, with its scale and slant there. */
  cx0: number;
  cy0: number;
  s0: number;
  phi0: number;
  /**
   * What was last written to the page. -1 and '' match no real value, so the first rendering after
   * a reset writes.
   */
  lastF: number;
  lastA: string;
  lastG: string;
}

type HeroSpring = 'r' | 'z' | 'gx' | 'gy' | 'rot' | 'tx' | 'ty' | 'sq' | 'frame';

/**
 * One spring, r, carries the flight: at 0 the result lies over its card, at 1 it is in its final
 * place, and renderHero derives position, slant, scale, fades and shadow from it. The landing
 * answers the promise that lift gave out, and closeHero hands the stage back to reading. The flags
 * busy, flying, heroOpen and scene belong to the shared stage, so they have to change together
 * with the result's own state.
 */
export class ResultCard {
  /** What follows the landing still goes on. */
  isTelling = false;

  readonly #stage: BoxStage;
  readonly #springs: Record<HeroSpring, Spring>;
  #hero: Hero = {
    id: null,
    landed: false,
    w: 0,
    mh: 0,
    h: 0,
    frames: 0,
    fcx: 0,
    fcy: 0,
    fit: 1,
    cx0: 0,
    cy0: 0,
    s0: 1,
    phi0: 0,
    lastF: -1,
    lastA: '',
    lastG: '',
  };
  #onLanded: (() => void) | null = null;

  constructor(stage: BoxStage) {
    this.#stage = stage;
    const spring = (stiffness: number, damping?: number): Spring => stage.engine.spring(0, stiffness, damping);
    this.#springs = {
      r: spring(110),
      z: spring(520),
      gx: spring(200),
      gy: spring(200),
      rot: spring(200),
      tx: spring(200),
      ty: spring(200),
      sq: spring(620, 26),
      frame: spring(120),
    };
  }

  /** Takes the card out, and answers once its result has landed. Without a card, the result grows from the middle. */
  async lift(id: string | null, quick: boolean): Promise<void> {
    const { engine, deck, elements, P, times, tier, g } = this.#stage;
    Object.assign(this.#stage, { busy: true, flying: true, hand: false });
    times.enter = engine.now();
    // Made before #showHero is called: where there is no flight, the landing happens inside that
    // call and needs its listener by then.
    const landed = new Promise<void>((resolve) => {
      this.#onLanded = resolve;
    });
    const view = id === null ? null : (deck.views.get(id) ?? null);
    for (const card of deck.order) {
      card.el.classList.remove('hit');
      if (card === view) card.out.to(0);
      else if (!quick && card.out.t === 0) card.out.to(SUNK_BEHIND, { k: 260 });
    }
    if (!view || tier === 'flat') {
      elements.head.classList.remove('on');
      this.#showHero(null, null);
      return landed;
    }
    if (quick || engine.jumps) P.to(view.i, { k: 300 });
    else {
      // Leafing starts at least 2.2 past the card, so it runs down to it even if the deck stood
      // before it: for card 3, from 5.2 when P is at 1, from 8 when P is at 8.
      const from = Math.max(P.v, view.i + 2.2);
      await engine.tween(300, (share) => P.set(lerp(from, view.i, share)), easeOut);
    }
    view.el.classList.add('hit');
    elements.head.classList.remove('on');
    if (!engine.jumps) {
      view.lift.to(0.62 * g.CH, { k: 190 });
      await engine.wait(170);
    }
    const print = view.th?.querySelector('img') ? view.th : view.face;
    this.#showHero(print.getBoundingClientRect(), view);
    return landed;
  }

  #showHero(rect: Rect | null, view: CardView | null): void {
    const { engine, elements, cam, lidO, P, deck, options, tier } = this.#stage;
    const { hero, media } = elements;
    const { r, z, ...others } = this.#springs;
    this.#stage.heroOpen = true;
    this.#stage.scene = 'land';
    // Hidden this way it still has a layout, so it can be measured and laid over the card before
    // it is seen.
    hero.style.visibility = 'hidden';
    hero.classList.add('on');
    const frames = media.querySelectorAll('.tmb-mz img[data-f]').length;
    Object.assign(this.#hero, {
      id: view?.c.id ?? null,
      landed: false,
      frames,
      lastF: -1,
      lastA: '',
      lastG: '',
    });
    this.#placeHero();
    const { w, mh, fcx, fcy } = this.#hero;
    // Without a card, the flight begins at half size around the final middle: a picture of 600 by
    // 450 starts as 300 by 225, with s0 0.5.
    const from = rect ?? { left: fcx - w / 4, top: fcy - mh / 4, width: w / 2, height: mh / 2 };
    Object.assign(this.#hero, {
      cx0: from.left + from.width / 2,
      cy0: from.top + from.height / 2,
      s0: from.width / w,
      phi0: view ? -(90 - leanOf(view.i, P.v) - cam.th.v) : 0,
    });
    // r must be back at 0 before anything is rendered: flying is already true, so an r left at 1
    // by the last result would land this one at once.
    for (const spring of [r, ...Object.values(others)]) spring.set(0);
    z.set(70);
    this.renderHero();
    // Scale and middle influence each other once the picture is slanted, so a second pass takes up
    // what the first left over.
    if (rect) for (let pass = 0; pass < 2; pass++) this.#align(rect);
    hero.style.visibility = '';
    if (view) {
      view.el.classList.add('gone');
      for (const card of deck.drawn) card.el.classList.toggle('far', Math.abs(card.i - view.i) > SEEN_AROUND);
    }
    this.#stage.flying = true;
    r.to(1, { k: 110, c: engine.bouncy(110, 0.88) });
    cam.th.to(0);
    cam.s.to(this.#stage.g.tileS, { k: 190 });
    cam.y.to(this.#stage.g.tileY, { k: 170 });
    this.#stage.later(engine.jumps ? 0 : 130, () => {
      // The result may have been closed during the delay, and then the lid must stay as closing
      // left it.
      if (this.#stage.heroOpen && this.#stage.scene === 'land') lidO.to(0, { k: 150 });
    });
    if (options.reduced || engine.jumps || tier === 'flat') {
      // Rendering at 1 already lands the result, since 1 is past LANDS_AT; the call after it then
      // finds landed set and does nothing.
      r.set(1);
      this.renderHero();
      this.#landNow();
    }
  }

  /** Lays the picture exactly over the card's. */
  #align(rect: Rect): void {
    const seen = (): DOMRect => this.#stage.elements.media.getBoundingClientRect();
    const width = seen().width;
    // A card 150 px wide under a picture seen at 120 raises the scale by 1.25. A width of 0 is
    // passed over, as it would make the scale infinite.
    if (width > 0) this.#hero.s0 *= rect.width / width;
    this.renderHero();
    const now = seen();
    this.#hero.cx0 += rect.left + rect.width / 2 - (now.left + now.width / 2);
    this.#hero.cy0 += rect.top + rect.height / 2 - (now.top + now.height / 2);
    this.renderHero();
  }

  renderHero(): void {
    const { elements, flying } = this.#stage;
    const { r, z, gx, gy, rot, tx, ty, sq, frame } = this.#springs;
    const hero = this.#hero;
    // Landing is told at 0.93, before the spring has come to rest, so that whoever waits for it
    // doesn't wait for the last small movements.
    if (!hero.landed && flying && r.v > LANDS_AT) this.#landNow();
    const x = lerp(hero.cx0, hero.fcx, r.v) + gx.v;
    const y = lerp(hero.cy0, hero.fcy, r.v) + gy.v;
    // r may swing past 1; the limit keeps that from tilting the picture the other way.
    const slant = lerp(hero.phi0, 0, Math.min(1, r.v)) + ty.v;
    const scale = lerp(hero.s0, hero.fit, r.v) * (1 + 0.006 * sq.v);
    // z waits at 70 from the start, but counts only as r passes 0.2, so the picture leaves the
    // card flat on it and is high by the time it lands.
    const height = z.v * sstep(0.2, 1, r.v);
    elements.hero.style.transform =
      `translate3d(${(x - hero.w / 2).toFixed(2)}px,${(y - hero.mh / 2).toFixed(2)}px,${height.toFixed(1)}px) ` +
      `rotateX(${slant.toFixed(2)}deg) rotateY(${tx.v.toFixed(2)}deg) rotateZ(${rot.v.toFixed(2)}deg) scale(${scale.toFixed(4)})`;
    const info = sstep(0.45, 0.92, r.v).toFixed(3);
    if (info !== hero.lastA) {
      hero.lastA = info;
      elements.heroBg.style.opacity = info;
      elements.heroInfo.style.opacity = info;
    }
    // The grey print is gone by 0.55, while the words begin to show at 0.45: the two fades overlap
    // only briefly.
    const grey = (1 - sstep(0.08, 0.55, r.v)).toFixed(3);
    if (grey !== hero.lastG) {
      hero.lastG = grey;
      const print = elements.media.querySelector<HTMLElement>('img.grey');
      if (print) print.style.opacity = grey;
    }
    const shadow = sstep(0.3, 1, r.v) * clamp(0.35 + height / 110, 0, 1);
    elements.heroShadow.style.opacity = shadow.toFixed(3);
    if (hero.frames > 1) this.#showFrame(frame.v);
  }

  #landNow(): void {
    const { engine, options, press, times, elements } = this.#stage;
    // Both renderHero and #showHero can get here for one flight; the promise, the kicks and the
    // haptic must come once.
    if (this.#hero.landed) return;
    this.#hero.landed = true;
    Object.assign(this.#stage, { flying: false, busy: false });
    times.landed = engine.now();
    this.#springs.z.to(0, { k: 620, c: engine.bouncy(620, 0.7) });
    this.#stage.later(engine.jumps ? 0 : 80, () => {
      if (!engine.strict) this.#springs.sq.kick(-2.2);
      press.kick(5);
      options.haptic(18);
    });
    elements.world.classList.add('away');
    this.#onLanded?.();
    this.#onLanded = null;
  }

  /** The words of a page are inked, a film runs to its moment. */
  async details({ zoom = false }: { zoom?: boolean }): Promise<void> {
    const { engine, elements, times } = this.#stage;
    const { w, mh, frames } = this.#hero;
    this.isTelling = true;
    try {
      await inkWords(engine, elements.media, { w, mh }, zoom);
      elements.root.classList.add('inked');
      if (frames > 1) {
        // The film starts fast and slows down: with 5 frames, half the time gives 0.78 of the way,
        // 3.13, so frame 3 of 0 to 4 is shown. renderHero draws it from the spring.
        await engine.tween(
          SCRUB_MS,
          (share) => this.#springs.frame.set(share * (frames - 1)),
          (share) => 1 - (1 - share) ** 2.2,
        );
      }
      times.done = engine.now();
    } finally {
      // Also when inking or the film fails, or the screen would count as telling for good.
      this.isTelling = false;
      engine.hurry(false);
    }
  }

  #showFrame(value: number): void {
    const { media } = this.#stage.elements;
    const { frames } = this.#hero;
    const shown = clamp(Math.round(value), 0, frames - 1);
    // Rendering asks for the same frame many times over; returning here keeps the haptic to one
    // tick for each change.
    if (shown === this.#hero.lastF) return;
    this.#hero.lastF = shown;
    const images = media.querySelectorAll<HTMLElement>('.tmb-mz img[data-f]');
    for (const [at, image] of images.entries()) image.style.opacity = at === shown ? '1' : '0';
    const time = media.querySelector('.time');
    if (time) time.textContent = images[shown]?.dataset.at ?? '';
    const bar = media.querySelector<HTMLElement>('.tmb-scrub i');
    if (bar) bar.style.transform = `scaleX(${(shown / Math.max(1, frames - 1)).toFixed(3)})`;
    this.#stage.options.haptic(2);
  }

  async closeHero(fast: boolean): Promise<void> {
    const { engine, deck, elements, lidO, P } = this.#stage;
    if (!this.#stage.heroOpen) return;
    this.#stage.busy = true;
    // Going back only to 0.2 is enough, as the result fades out on the way. landed stays true, so
    // this can't land it again.
    this.#springs.r.to(0.2, { k: 160 });
    for (const card of deck.drawn) card.el.classList.remove('far');
    elements.world.classList.remove('away');
    elements.root.classList.remove('inked');
    lidO.to(1);
    this.#stage.toReading();
    elements.head.classList.add('on');
    await engine.tween(fast ? 0 : 200, (share) => {
      elements.hero.style.opacity = (1 - share).toFixed(3);
    });
    // A result that grew from the middle has no id and so no card to put back.
    const card = this.#hero.id === null ? undefined : deck.views.get(this.#hero.id);
    card?.el.classList.remove('gone', 'hit');
    card?.lift.to(0, { k: 200 });
    Object.assign(this.#stage, { heroOpen: false, scene: 'read', busy: false, flying: false });
    elements.hero.classList.remove('on');
    elements.hero.style.opacity = '';
    this.#hero.lastF = -1;
    deck.setStanding(null);
    P.to(P_CLOSED, { k: 60 });
    engine.hurry(false);
  }

  /** After the window has changed: the result is in its new place at once. */
  placeAnew(): void {
    const { cam, lidO, g } = this.#stage;
    // Comes first, because placing writes the tileY and tileS that the camera is set to below.
    this.#placeHero();
    this.#springs.r.set(1);
    cam.y.set(g.tileY);
    cam.s.set(g.tileS);
    cam.th.set(0);
    lidO.set(0);
  }

  #placeHero(): void {
    // Overwrites only the final place and sizes; id, landed and the start of the flight stay, so
    // this also works while a result is shown.
    Object.assign(this.#hero, placeHero(this.#stage));
  }
}
