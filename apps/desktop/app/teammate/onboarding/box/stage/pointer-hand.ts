// The pointer over the deck: the cards before it lie forward, so that the one under it can be read, and a press takes it out.
import { clamp, RAD } from '../motion/curves.ts';
import type { BoxStage } from './box-stage.ts';
import { THETA } from './geometry.ts';

/**
 * Matched with closest, so anything inside one of these elements counts too: there the deck
 * neither opens nor takes a press.
 */
const NOT_THE_DECK = '.tmb-ask,.tmb-hero,.tmb-after,.tmb-head,button,input';
/** Before the front card. */
export const P_CLOSED = -0.6;
const TURNS = 5;
const NODS = 2.5;
/** A finger that moved further was leafing. */
const PRESS_PX = 8;

export class PointerHand {
  readonly #stage: BoxStage;

  constructor(stage: BoxStage) {
    this.#stage = stage;
  }

  /**
   * One signal ties the listeners together, so the returned function removes them all at once.
   */
  listen(root: HTMLElement): () => void {
    const ended = new AbortController();
    const { signal } = ended;
    let pressed: PointerEvent | null = null;
    root.addEventListener('pointermove', (event) => this.#move(event), { signal });
    root.addEventListener('pointerleave', () => this.letGo(), { signal });
    root.addEventListener('pointercancel', () => this.letGo(), { signal });
    root.addEventListener(
      'pointerdown',
      (event) => {
        // A down elsewhere, or with another button, forgets the earlier one. A finger may come
        // down with no move before it, so the deck has to open here.
        pressed = event.button === 0 && this.inDeck(event) ? event : null;
        if (pressed) this.#move(event);
      },
      { signal },
    );
    root.addEventListener(
      'pointerup',
      (event) => {
        // Forgotten before the checks, so that one down gives at most one pick. A way of 3 across
        // and 4 down is 5 px, still a press; 8 px is not.
        const from = pressed;
        pressed = null;
        const isPress = from && Math.hypot(event.x - from.x, event.y - from.y) < PRESS_PX;
        if (isPress && this.inDeck(event)) this.#pick(event);
        // A finger that is lifted points at nothing.
        if (event.pointerType !== 'mouse') this.letGo();
      },
      { signal },
    );
    return () => ended.abort();
  }

  /** From the top of the back card to where the front card stands. */
  deckYRange(): { top: number; bottom: number } {
    const { g, cam, deck } = this.#stage;
    const [cos, sin] = [Math.cos(THETA * RAD), Math.sin(THETA * RAD)];
    // The order runs from the front card to the back one.
    const [front, back] = [deck.order[0]?.y.v ?? 0, deck.order.at(-1)?.y.v ?? 0];
    return {
      top: cam.y.v + (back * cos - (g.CH - g.H) * sin) * cam.s.v,
      bottom: cam.y.v + front * cos * cam.s.v,
    };
  }

  inDeck(event: PointerEvent): boolean {
    const { scene, heroOpen, deck, tier, g, cam } = this.#stage;
    if (scene !== 'read' || heroOpen || deck.order.length === 0 || tier === 'flat') return false;
    if (event.target instanceof Element && event.target.closest(NOT_THE_DECK)) return false;
    const { top, bottom } = this.deckYRange();
    // With W at 560 and a scale of 1, 347.2 px or more from the middle is beside the deck.
    const isBeside = Math.abs(event.clientX - g.vw / 2) >= 0.62 * g.W * cam.s.v;
    return event.clientY >= top - 20 && event.clientY <= bottom + 120 && !isBeside;
  }

  letGo(): void {
    const { cam, P } = this.#stage;
    // Repeated moves outside the deck would otherwise send the springs to the same goals again.
    if (!this.#stage.hand) return;
    this.#stage.hand = false;
    P.to(P_CLOSED, { k: 90 });
    cam.rx.to(0);
    cam.ry.to(0);
  }

  #move(event: PointerEvent): void {
    if (this.#stage.busy) return;
    if (!this.inDeck(event)) {
      this.letGo();
      return;
    }
    const { g, cam, P, engine } = this.#stage;
    this.#stage.hand = true;
    P.to(this.#placeAt(event.clientY), { k: 140 });
    // The deck still opens in these cases; only the camera keeps from turning.
    if (engine.reduced || this.#stage.options.phone) return;
    cam.ry.to(clamp((event.clientX - g.vw / 2) / (g.W / 2), -1, 1) * TURNS);
    cam.rx.to(clamp((cam.y.v - event.clientY) / (g.D / 2), -1, 1) * NODS);
  }

  /** The card whose upper edge is at that height while all lie back. */
  #placeAt(clientY: number): number {
    const { g, cam, deck } = this.#stage;
    const [cos, sin] = [Math.cos(THETA * RAD), Math.sin(THETA * RAD)];
    const topOf = (y: number): number => cam.y.v + (y * cos - (g.CH - g.H) * sin) * cam.s.v;
    // Tops stand higher on the screen toward the back. With tops at 400, 370 and 345, a pointer at
    // 380 gives 1, so card 0 lies forward and card 1 can be read. At 420 it gives 0 and no card
    // lies forward; at 300 none matches, and the last place, 2, is taken.
    const behind = deck.order.findIndex(({ y }) => topOf(y.v) <= clientY);
    if (behind <= 0) return behind === 0 ? P_CLOSED : deck.order.length - 1;
    return behind;
  }

  #pick({ target }: PointerEvent): void {
    const { deck, options } = this.#stage;
    const id = target instanceof Element ? target.closest<HTMLElement>('.tmb-card')?.dataset.id : undefined;
    const view = id === undefined ? undefined : deck.views.get(id);
    // A press between cards finds no view and does nothing.
    if (view && !view.c.private && !view.dying) options.onPick(view.c.id);
  }
}
