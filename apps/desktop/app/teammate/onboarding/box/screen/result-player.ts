// Plays one result at a time: out of the box, its details, and back. Whoever wants another one first has this one closed.
import { createLogger } from '../../../../core/log/logger.ts';
import type { FirstBoxHit } from '../deck.ts';
import type { BoxStage } from '../stage/box-stage.ts';
import { type HeroContent, NoCard } from './build-hero.ts';

export interface PlayerScreen {
  build(id: string, top: FirstBoxHit | null): Promise<HeroContent>;
  /** Puts the content on the page, and answers once it is there; null takes it away. */
  show(content: HeroContent | null): Promise<void>;
  showAfter(isShown: boolean): void;
  /** Hears how many seconds after its opening the box had found something. */
  landed(): number | null;
}

const log = createLogger('first-box');

export class ResultPlayer {
  readonly #stage: BoxStage;
  readonly #screen: PlayerScreen;
  #playing: Promise<void> | null = null;
  /** The person has gone on before there was anything to see. */
  #isCalledOff = false;

  constructor(stage: BoxStage, screen: PlayerScreen) {
    this.#stage = stage;
    this.#screen = screen;
  }

  get busy(): boolean {
    return this.#playing !== null;
  }

  /** Nothing happens while another result is being shown. */
  async showResult(id: string, top: FirstBoxHit | null, quick = false): Promise<void> {
    if (this.busy) return;
    this.#isCalledOff = false;
    this.#playing = this.#play(id, top, quick);
    await this.#playing;
  }

  async #play(id: string, top: FirstBoxHit | null, quick: boolean): Promise<void> {
    const [stage, screen] = [this.#stage, this.#screen];
    try {
      if (stage.resultOpen) await this.#close(true);
      const content = await screen.build(id, top);
      if (this.#isCalledOff) return;
      await screen.show(content);
      if (this.#isCalledOff) {
        await screen.show(null);
        return;
      }
      await stage.lift(stage.deck.views.has(id) ? id : null, quick);
      const sinceOpen = screen.landed();
      await stage.details({ zoom: content.kind === 'text' });
      screen.showAfter(true);
      log.info('[first-box] result shown', {
        kind: content.kind,
        enterToLanded: Math.round(stage.times.landed - stage.times.enter),
        sinceOpen: sinceOpen === null ? -1 : Math.round(sinceOpen),
      });
    } catch (error) {
      const code = error instanceof NoCard ? error.code : (error as { code?: unknown })?.code;
      log.warn('[first-box] result not shown', { code: typeof code === 'string' ? code : 'error' });
    } finally {
      this.#playing = null;
    }
  }

  /** Back to the box; what is still moving ends at once. */
  async back(): Promise<void> {
    if (this.#playing) {
      this.#isCalledOff = true;
      this.#stage.finishNow();
      await this.#playing;
    }
    if (!this.#stage.resultOpen || this.#stage.busy) return;
    await this.#close(false);
  }

  async #close(fast: boolean): Promise<void> {
    this.#screen.showAfter(false);
    await this.#stage.closeHero(fast);
    await this.#screen.show(null);
  }
}
