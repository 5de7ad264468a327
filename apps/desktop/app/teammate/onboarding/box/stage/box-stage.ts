// The first box on the page: a closed box opens, a card for each understood file falls in, and a result flies out of it.
// It moves the screen's elements, and knows nothing of where cards and results come from.
import { ResultCard } from '../card/result-card.ts';
import type { BoxCard } from '../deck.ts';
import { clamp } from '../motion/curves.ts';
import { Engine, type FrameHost } from '../motion/engine.ts';
import { visibleRows } from '../motion/occlusion.ts';
import { type CardPose, type ClipView, cardTransform, screenOf, viewTransform } from '../motion/projection.ts';
import { SlowWatch } from '../motion/slow-watch.ts';
import type { Spring } from '../motion/spring.ts';
import { type BoxDrawing, buildBox } from './box-drawing.ts';
import { CardDeck } from './card-deck.ts';
import {
  BOX_PERSPECTIVE,
  type BoxGeometry,
  boxGeometry,
  clipCard,
  leanOf,
  TAB_BAND,
  THETA,
} from './geometry.ts';
import { P_CLOSED, PointerHand } from './pointer-hand.ts';
import type { BoxScene, BoxTier, CardView, StageElements, StageOptions } from './stage-parts.ts';

/** A sunk card's tab lies so far below the rim. */
const BELOW_RIM = 40;
/** How far the box gives way when a result lands. */
const GIVES_WAY = 46;
const MANY_CARDS = 30;
/** There is no room for the folder beside the name. */
const NARROW_CARD = 340;

type Camera = Record<'th' | 'x' | 'y' | 's' | 'rx' | 'ry', Spring>;

export class BoxStage {
  readonly elements: StageElements;
  readonly options: StageOptions;
  readonly engine: Engine;
  readonly cam: Camera;
  readonly lidO: Spring;
  readonly press: Spring;
  /** The place in the deck at which it stands open. */
  readonly P: Spring;
  readonly deck: CardDeck;
  readonly result: ResultCard;
  readonly times = { opened: 0, enter: 0, landed: 0, done: 0 };
  g: BoxGeometry;
  tier: BoxTier;
  scene: BoxScene = 'closed';
  heroOpen = false;
  busy = false;
  flying = false;
  /** The pointer leafs in the deck. */
  hand = false;

  readonly #hand: PointerHand;
  readonly #watch = new SlowWatch();
  readonly #off: (() => void)[] = [];
  #box: BoxDrawing;
  #keyboard = 0;
  #isSlow = false;

  constructor(elements: StageElements, options: StageOptions, host?: FrameHost) {
    this.elements = elements;
    this.options = options;
    this.tier = options.tier;
    const engine = new Engine(options, host);
    this.engine = engine;
    this.cam = {
      th: engine.spring(0, 90),
      x: engine.spring(0, 120),
      y: engine.spring(0, 120),
      s: engine.spring(1, 120),
      rx: engine.spring(0, 200),
      ry: engine.spring(0, 200),
    };
    this.lidO = engine.spring(0, 130);
    this.press = engine.spring(0, 420);
    this.P = engine.spring(P_CLOSED, 140);
    const { root, world } = elements;
    root.classList.toggle('low', this.tier === 'low');
    root.classList.toggle('no3d', this.tier === 'flat');
    root.classList.toggle('rm', options.reduced === true);
    this.deck = new CardDeck(this);
    this.result = new ResultCard(this);
    world.append(this.deck.el);
    this.g = this.#layout();
    this.#toClosedBox();
    this.#box = buildBox(world, this.deck.el, this.g);
    this.#hand = new PointerHand(this);
    this.#off.push(this.#hand.listen(root));
    engine.render = () => this.#render();
    engine.onFrame = (ms) => this.#watchFrames(ms);
    engine.wake();
  }

  setDeck(cards: readonly BoxCard[], tabs: ReadonlySet<string>): void {
    this.deck.set(cards, tabs);
  }

  setStanding(ids: ReadonlySet<string> | null): void {
    this.deck.setStanding(ids);
  }

  inDeck(event: PointerEvent): boolean {
    return this.#hand.inDeck(event);
  }

  /** Answered when the last card has begun to fall in. */
  async open(): Promise<void> {
    if (this.scene !== 'closed') return;
    const { engine, elements, options } = this;
    this.scene = 'opening';
    elements.root.classList.add('show-mark');
    await engine.wait(170);
    this.toReading();
    options.haptic(14);
    await engine.wait(200);
    this.lidO.to(1);
    await engine.wait(300);
    this.scene = 'read';
    this.times.opened = engine.now();
    elements.head.classList.add('on');
    options.onRead?.();
    const waiting = this.deck.order.filter((view) => !view.in).reverse();
    const pace = waiting.length > MANY_CARDS ? 24 : 34;
    for (const [at, view] of waiting.entries()) {
      if (at > 0) await engine.wait(engine.reduced ? 0 : pace);
      if (this.#scene() !== 'read') break;
      if (!view.dying) this.deck.dropIn(view);
    }
    // Whoever came in the meantime, and those that a result kept out.
    for (const view of this.deck.order) this.deck.dropIn(view);
  }

  /** The camera leans over the open box. */
  toReading(): void {
    const { cam, g } = this;
    cam.x.to(0);
    cam.th.to(THETA);
    cam.y.to(g.yRead);
    cam.s.to(g.sRead);
  }

  lift(id: string | null, quick = false): Promise<void> {
    this.#hand.letGo();
    return this.result.lift(id, quick);
  }

  details(options: { zoom?: boolean } = {}): Promise<void> {
    return this.result.details(options);
  }

  closeHero(fast = false): Promise<void> {
    return this.result.closeHero(fast);
  }

  get resultOpen(): boolean {
    return this.heroOpen;
  }

  get inFlight(): boolean {
    return this.busy || this.flying || this.result.isTelling;
  }

  /** What moves is at its end at once, up to the end of what is being shown. */
  finishNow(): void {
    if (this.inFlight) this.engine.hurry(true);
  }

  get currentTier(): BoxTier {
    return this.tier;
  }

  /** The height of the keyboard on the screen: the box stands above it. */
  keyboard(px: number): void {
    if (px === this.#keyboard) return;
    this.#keyboard = px;
    this.resize();
  }

  resize(): void {
    this.g = this.#layout();
    this.#box = buildBox(this.elements.world, this.deck.el, this.g);
    for (const view of this.deck.views.values()) this.deck.sizeCard(view);
    const { cam, g } = this;
    if (this.scene === 'closed') this.#toClosedBox();
    else if (this.heroOpen) this.result.placeAnew();
    else {
      cam.x.set(0);
      cam.y.set(g.yRead);
      cam.s.set(g.sRead);
      cam.th.set(THETA);
      this.lidO.set(1);
    }
    this.deck.reorder();
    this.engine.wake();
  }

  /** Runs later, unless the stage is gone by then. */
  later(ms: number, run: () => void): void {
    const timer = setTimeout(() => {
      this.#off.splice(this.#off.indexOf(cancel), 1);
      run();
    }, ms);
    const cancel = (): void => clearTimeout(timer);
    this.#off.push(cancel);
  }

  destroy(): void {
    for (const end of this.#off.splice(0)) end();
    this.engine.stop();
    const { root, world, flat } = this.elements;
    world.replaceChildren();
    flat.replaceChildren();
    root.classList.remove('low', 'no3d', 'rm', 'show-mark', 'inked');
  }

  /** What nearer cards hide of a card isn't drawn. */
  clipToSeen(drawn: readonly CardView[], poses: readonly CardPose[]): void {
    const card = clipCard(this.g);
    const isWhole = this.options.noClip === true || this.tier === 'flat';
    const rows = isWhole ? null : visibleRows(this.view(), card, poses);
    for (const [at, view] of drawn.entries()) {
      const kept = rows?.[at] ?? card.h;
      // The shadow around the card stays.
      const clip = kept >= card.h ? '' : `inset(-4px -4px ${card.h - kept}px -4px)`;
      if (clip === view.lastClip) continue;
      view.lastClip = clip;
      view.el.style.clipPath = clip;
    }
  }

  view(): ClipView {
    const { cam, g } = this;
    return {
      vw: g.vw,
      vh: g.vh,
      persp: BOX_PERSPECTIVE,
      camX: cam.x.v,
      camY: cam.y.v + this.press.v * GIVES_WAY,
      th: cam.th.v + cam.rx.v,
      ry: cam.ry.v,
      s: cam.s.v,
    };
  }

  /** Asked anew after a wait. */
  #scene(): BoxScene {
    return this.scene;
  }

  #layout(): BoxGeometry {
    const { root, head, world } = this.elements;
    const g = boxGeometry(innerWidth, innerHeight - this.#keyboard, this.options.lid ?? null);
    head.style.top = `${g.headTop}px`;
    this.deck.el.classList.toggle('narrow', g.CW < NARROW_CARD);
    this.deck.el.style.setProperty('--print', `${Math.round(clamp(0.28 * g.CW, 76, 144))}px`);
    // The eye is at the middle, wherever the box stands.
    for (const el of [root, world, this.deck.el]) {
      el.style.perspective = `${BOX_PERSPECTIVE}px`;
      el.style.perspectiveOrigin = `${g.vw / 2}px ${g.vh / 2}px`;
    }
    return g;
  }

  #toClosedBox(): void {
    this.cam.x.set(this.g.cx0);
    this.cam.y.set(this.g.cy0);
  }

  #render(): void {
    if (this.tier !== 'flat') {
      const view = this.view();
      this.#box.draw(view, this.lidO.v);
      this.#renderDeck(view);
    }
    if (this.heroOpen) this.result.renderHero();
  }

  #renderDeck(view: ClipView): void {
    const { g, deck, lidO, P } = this;
    const place = viewTransform(view);
    const middle = `translate(${-g.CW / 2}px,${-g.CH - TAB_BAND}px)`;
    const drawn = deck.drawn.filter((card) => card.in && card.el.style.display !== 'none');
    const toRim = g.CH + TAB_BAND - g.H + BELOW_RIM;
    const poses = drawn.map((card): CardPose => {
      // The lid presses down what stands over the walls.
      const sunk = Math.max(card.out.v, 1 - lidO.v) * toRim;
      const isTaken = card.el.classList.contains('hit');
      return {
        y: card.y.v,
        z: -g.H + card.drop + card.lift.v - sunk,
        lean: leanOf(card.i, P.v),
        clippable: card.drop === 0 && !isTaken,
        opaque: !isTaken && !card.dying && !card.el.classList.contains('far'),
      };
    });
    for (const [at, card] of drawn.entries()) {
      const transform = `${place} ${cardTransform(poses[at]!)} ${middle}`;
      if (transform !== card.last) {
        card.el.style.transform = transform;
        // It is seen once it has its place.
        if (!card.last) card.el.classList.add('in');
        card.last = transform;
      }
      const opacity = card.dying ? (1 - card.out.v).toFixed(2) : '';
      if (opacity !== card.lastOp) {
        card.lastOp = opacity;
        card.el.style.opacity = opacity;
      }
    }
    this.clipToSeen(drawn, poses);
    const isSunk = poses.some(({ z }) => z < -g.H);
    const height = `${isSunk ? this.#frontWallEnd(view) : g.vh}px`;
    // A sunk card reaches through the floor: nothing of it is drawn below the front wall.
    if (deck.el.style.height !== height) deck.el.style.height = height;
  }

  #frontWallEnd(view: ClipView): number {
    const { g } = this;
    const wall = { y: g.D / 2, z: -g.H, lean: 0, clippable: false, opaque: true };
    const corners = [0, g.W].map((x) => screenOf(view, { w: g.W, h: 0, faceTop: 0, radius: 0 }, wall, x, 0).y);
    return Math.round(Math.max(...corners));
  }

  #watchFrames(ms: number): void {
    if (this.#isSlow || this.tier !== 'full' || !this.#watch.push(ms)) return;
    this.#isSlow = true;
    this.tier = 'low';
    this.elements.root.classList.add('low');
    this.deck.reorder();
    this.options.onLow();
  }
}
