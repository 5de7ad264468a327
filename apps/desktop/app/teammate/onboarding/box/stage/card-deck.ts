// The cards in the box: they fall in, stand up one after another, and keep to the order in which they came.
import type { BoxCard } from '../deck.ts';
import type { BoxStage } from './box-stage.ts';
import { cardView, fillCard, said } from './card-face.ts';
import { floorRange, slotY, TAB_BAND, tabLeft } from './geometry.ts';
import { type CardView, element } from './stage-parts.ts';

/** A picture that isn't made yet is asked for so often again, each time later. */
const PRINT_RETRIES = 4;
/**
 * Multiplied by the number of misses: the retries come after 700, 1400, 2100 and 2800 ms, and then
 * the drawn lines stay.
 */
const PRINT_RETRY_MS = 700;

const GRAVITY = 3400;
const FALLS_FROM = 78;
const FALLS_FROM_MORE = 22;
/**
 * A landing slower than this ends the fall. A fall from 78 to 100 px lands at about 730 to 825,
 * and the bounce of 0.15 sends the card up at about 110 to 125, so it bounces once and then lies
 * still.
 */
const BOUNCES_ABOVE = 160;
const BOUNCE = 0.15;
/**
 * How long a leaving card stays on the page while its `out` spring carries it down.
 */
const SINKING_MS = 520;
/** So many cards are drawn on a slow device. */
const FRONT_CARDS = 16;
const HOP = 430;

/**
 * A card passes through three flags: `in` once it falls, `u` once it has stood up, and `dying`
 * once it is to leave. The places are dealt out anew in reorder(), which must run after each
 * change of the set of cards.
 */
export class CardDeck {
  readonly el = element('tmb-deck');
  /**
   * By card id, including those that are sinking, until #remove() takes them out.
   */
  readonly views = new Map<string, CardView>();
  /** Those that stay, the front one first. */
  order: CardView[] = [];
  /** Those that leave are still drawn. */
  drawn: CardView[] = [];
  /** Which ones are left standing; null for all. */
  standing: ReadonlySet<string> | null = null;

  readonly #stage: BoxStage;
  #tabs: ReadonlySet<string> = new Set();
  /** Waiting to stand up. */
  #queue: string[] = [];
  #isPacing = false;
  /**
   * A running number for new cards; it doesn't go down when cards leave.
   */
  #made = 0;

  constructor(stage: BoxStage) {
    this.#stage = stage;
  }

  /**
   * The tabs are stored first because filling a card reads them. Places are given once at the end,
   * when the final number of cards is known.
   */
  set(cards: readonly BoxCard[], tabs: ReadonlySet<string>): void {
    this.#tabs = tabs;
    const ids = new Set(cards.map(({ id }) => id));
    for (const view of this.views.values()) if (!ids.has(view.c.id) && !view.dying) this.#leave(view);
    let isMore = false;
    for (const card of cards) {
      const view = this.views.get(card.id);
      // One that comes back while it sinks is a new card.
      if (view && !view.dying) this.#update(view, card);
      else {
        // The map holds one view for each id, so the sinking one must go before its successor is
        // made.
        if (view) this.#remove(view);
        this.#make(card);
        isMore = true;
      }
    }
    this.reorder();
    if (isMore) this.#stage.engine.wake();
  }

  #leave(view: CardView): void {
    view.dying = true;
    view.out.to(1, { k: 220 });
    // With reduced motion nothing sinks, and the reorder() at the end of set() closes the gap.
    if (this.#stage.engine.reduced) this.#remove(view);
    else
      this.#stage.later(SINKING_MS, () => {
        // The same id may have come back as a new card by now, and that one must stay.
        if (this.views.get(view.c.id) !== view) return;
        this.#remove(view);
        this.reorder();
      });
  }

  #remove(view: CardView): void {
    // Springs are put at their targets, so that none is still under way for a card that is gone.
    for (const spring of [view.y, view.lift, view.out]) spring.set(spring.t);
    view.el.remove();
    this.views.delete(view.c.id);
    if (this.#stage.tier === 'flat') this.#chip(view.c.id)?.remove();
  }

  #make(card: BoxCard): void {
    const { engine, scene } = this.#stage;
    const view = cardView(engine, card, this.#made++);
    this.views.set(card.id, view);
    // A card that comes while others are picked out, and isn't one of them, starts sunk instead of
    // sinking before the eye.
    if (this.standing && !this.standing.has(card.id)) view.out.set(1);
    this.sizeCard(view);
    this.#fill(view);
    this.el.append(view.el);
    // In other scenes it stays out of the box; open() drops in those that are waiting.
    if (scene === 'read' || scene === 'land') this.dropIn(view);
  }

  sizeCard({ el }: CardView): void {
    const { CW, CH } = this.#stage.g;
    Object.assign(el.style, { width: `${CW}px`, height: `${CH + TAB_BAND}px` });
  }

  #fill(view: CardView): void {
    fillCard(view, this.#stage.options.words, this.#tabs.has(view.c.id));
  }

  #update(view: CardView, card: BoxCard): void {
    const before = view.c;
    // Replaced before the comparison, so that a new `at` counts in reorder() even if nothing on
    // the card has changed.
    view.c = card;
    const hasTab = this.#tabs.has(card.id);
    if (said(before) === said(card) && hasTab === Boolean(view.tab)) return;
    this.#fill(view);
    // A card that turns private loses its understood state, and its chip takes the neutral name.
    if (card.private && view.u) {
      view.u = false;
      view.el.classList.remove('u');
      this.#flatChip(view);
    } else if (before.private && !card.private && view.in && !view.u) this.#await(view);
    else if (view.u) {
      this.#flatChip(view);
      // The class `lines` goes when a picture is shown, so finding it here means that the place
      // still needs one.
      if (view.th?.classList.contains('lines')) void this.#askPrint(view);
    }
  }

  /** Each card gets its place, depth and shade, and each tab its column. */
  reorder(): void {
    const { g, tier, options } = this.#stage;
    const live = [...this.views.values()].filter(({ dying }) => !dying).sort((a, b) => a.c.at - b.c.at);
    const { back, front } = floorRange(g);
    let tabs = 0;
    for (const [k, view] of live.entries()) {
      // The oldest card is at the back and the newest in front: with three cards, k 0, 1, 2
      // becomes i 2, 1, 0.
      view.i = live.length - 1 - k;
      const place = slotY(k, live.length, back, front);
      // A card that hasn't fallen yet is put in its place unseen; one already in the box glides
      // there.
      if (!view.in) view.y.set(place);
      else if (view.y.t !== place) view.y.to(place, { k: 120 });
      // Farther cards are darker: of ten, the front one gets 0.000 and the last 0.063.
      view.face.style.setProperty('--dk', ((0.07 * view.i) / Math.max(1, live.length)).toFixed(3));
      view.el.style.display = tier === 'low' && view.i >= FRONT_CARDS ? 'none' : '';
      if (view.tab) view.tab.style.left = `${tabLeft(tabs++, g.CW, options.rtl === true)}px`;
    }
    // Turns the list around in place, so that `order` has the front card first.
    this.order = live.reverse();
    // A sinking card keeps its last `i` and may share it with a living one. The living one then
    // comes first and is drawn in front.
    this.drawn = [...this.views.values()].sort((a, b) => a.i - b.i || Number(a.dying) - Number(b.dying));
    for (const [at, view] of this.drawn.entries()) view.el.style.zIndex = String(this.drawn.length - at);
    this.#stage.engine.wake();
  }

  dropIn(view: CardView): void {
    // Makes a second call harmless, which open() relies on when it goes through all cards at the
    // end.
    if (view.in) return;
    const { engine } = this.#stage;
    view.in = true;
    view.vz = 0;
    if (engine.reduced) {
      view.drop = 0;
      this.#await(view);
      engine.wake();
      return;
    }
    // Uneven heights keep cards that come together from landing as one.
    view.drop = FALLS_FROM + Math.random() * FALLS_FROM_MORE;
    engine.body({ step: (h) => this.#fall(view, h) });
    this.#await(view);
  }

  #fall(view: CardView, h: number): boolean {
    // `vz` is negative on the way down. False ends the fall; true asks for another step.
    view.vz -= GRAVITY * h;
    view.drop += view.vz * h;
    if (view.drop > 0) return true;
    view.drop = 0;
    const speed = -view.vz;
    view.vz = 0;
    if (this.#stage.engine.strict || speed < BOUNCES_ABOVE) return false;
    view.vz = speed * BOUNCE;
    return true;
  }

  #await(view: CardView): void {
    // A private card doesn't stand up. #update() queues it if it stops being private.
    if (view.c.private) return;
    this.#queue.push(view.c.id);
    void this.pace();
  }

  /** Cards stand up one after another, and faster the more there were. */
  async pace(): Promise<void> {
    // One loop serves the whole queue. Cards added while it runs are taken by it, so a second loop
    // would only break the pace.
    if (this.#isPacing) return;
    this.#isPacing = true;
    for (let count = 0; ; count++) {
      const view = this.#next();
      if (!view) break;
      // The first three wait 260 ms each, the next five 140, the rest 84. Ten cards take 780 + 700
      // + 168 = 1648 ms.
      await this.#stage.engine.wait(count < 3 ? 260 : count < 8 ? 140 : 84);
      const { scene } = this.#stage;
      if (scene !== 'read' && scene !== 'land') {
        // The scene changed during the wait. The card goes back to the head of the queue, and the
        // next call of pace() goes on with it.
        this.#queue.unshift(view.c.id);
        break;
      }
      // It may have left or turned private meanwhile.
      if (this.views.get(view.c.id) === view && !view.dying && !view.c.private) this.#understand(view);
    }
    this.#isPacing = false;
  }

  #next(): CardView | null {
    while (this.#queue.length > 0) {
      const view = this.views.get(this.#queue.shift()!);
      // An id queued twice does no harm: the second time the card already has `u` and is passed
      // over.
      if (view && !view.dying && !view.c.private && !view.u) return view;
    }
    return null;
  }

  #understand(view: CardView): void {
    view.u = true;
    view.el.classList.add('u');
    // Only a card that is meant to stand hops; a sunk one is understood without moving.
    if (view.out.t === 0) view.lift.kick(HOP);
    this.#flatChip(view);
    void this.#askPrint(view);
  }

  async #askPrint(view: CardView): Promise<void> {
    // Remembered because filling the card anew may replace its picture place while the answer is
    // on its way.
    const place = view.th;
    if (!place || view.thumbAsked) return;
    view.thumbAsked = true;
    try {
      const address = await this.#stage.options.thumb(view.c.id);
      // The card may have left, turned private or been filled anew during the wait; a late picture
      // must not appear on it.
      if (view.dying || view.c.private || view.th !== place) return;
      if (address) showPrint(place, address);
      else if (++view.thumbMiss <= PRINT_RETRIES) {
        this.#stage.later(PRINT_RETRY_MS * view.thumbMiss, () => {
          if (view.u && !view.dying) void this.#askPrint(view);
        });
      }
    } catch {
      // The drawn lines stay.
    } finally {
      // Runs before the retry's timer, whose call would otherwise stop at the check for a running
      // request.
      if (view.th === place) view.thumbAsked = false;
    }
  }

  #flatChip(view: CardView): void {
    const { tier, elements, options } = this.#stage;
    // Chips stand for the cards in the flat tier, where the stage doesn't draw the deck.
    if (tier !== 'flat') return;
    const { id, private: isPrivate } = view.c;
    const chip = this.#chip(id) ?? document.createElement('span');
    chip.dataset.id = id;
    chip.textContent = view.c.private ? options.words.privateName : view.c.name;
    // A file name takes its direction from its own letters, the private label from the language of
    // the screen.
    chip.dir = isPrivate ? (options.rtl ? 'rtl' : 'ltr') : 'auto';
    chip.classList.toggle('priv', isPrivate === true);
    chip.classList.toggle('out', this.standing !== null && !this.standing.has(id));
    if (!chip.isConnected) elements.flat.append(chip);
  }

  #chip(id: string): HTMLElement | null {
    // Escaped because an id may hold quotes or other signs that would break the selector.
    return this.#stage.elements.flat.querySelector<HTMLElement>(`[data-id="${CSS.escape(id)}"]`);
  }

  /** Only these are left standing; null lets all of them stand. */
  setStanding(ids: ReadonlySet<string> | null): void {
    this.standing = ids;
    // `order` leaves out the sinking cards, so none of them is called back up.
    for (const view of this.order) {
      const target = ids && !ids.has(view.c.id) ? 1 : 0;
      if (view.out.t !== target) view.out.to(target);
    }
    for (const chip of this.#stage.elements.flat.querySelectorAll<HTMLElement>('[data-id]')) {
      chip.classList.toggle('out', ids !== null && !ids.has(chip.dataset.id!));
    }
    this.#stage.engine.wake();
  }
}

function showPrint(place: HTMLElement, address: string): void {
  const image = document.createElement('img');
  image.alt = '';
  image.decoding = 'async';
  image.src = address;
  place.replaceChildren(image);
  // Marks the place as filled, so that #update() doesn't ask for the picture again.
  place.classList.remove('lines');
}
