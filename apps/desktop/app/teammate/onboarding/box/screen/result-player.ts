// Plays one result at a time: out of the box, its details, and back. Whoever goes on before it has landed never waits.
import type { FirstBoxHit } from '#shared/teammate/records/understood.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import type { BoxStage } from '../stage/box-stage.ts';
import { type HeroContent, NoCard } from './build-hero.ts';

export interface PlayerScreen {
  build(id: string, top: FirstBoxHit | null): Promise<HeroContent>;
  /** Puts the content on the page, and answers once it is there; null takes it away. */
  show(content: HeroContent | null): Promise<void>;
  showAfter(isShown: boolean): void;
  /** Answers how many seconds after its opening the box has found something, where that is known. */
  landed(): number | null;
}

const log = createLogger('first-box');

export class ResultPlayer {
  readonly #stage: BoxStage;
  readonly #screen: PlayerScreen;
  #playing: Promise<void> | null = null;
  #goingBack: Promise<void> | null = null;
  #isCalledOff = false;
  #callOff = (): void => {};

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
    this.#playing = this.#play(id, top, quick).finally(() => {
      this.#playing = null;
    });
    await this.#playing;
  }

  async #play(id: string, top: FirstBoxHit | null, quick: boolean): Promise<void> {
    const [stage, screen] = [this.#stage, this.#screen];
    const calledOff = new Promise<null>((resolve) => {
      this.#callOff = () => resolve(null);
    });
    try {
      await this.#goingBack;
      if (this.#isCalledOff) return;
      if (stage.resultOpen) await this.#close(true);
      // Pictures may take long, and then come too late.
      const content = await Promise.race([screen.build(id, top), calledOff]);
      if (!content || this.#isCalledOff) return;
      await screen.show(content);
      if (this.#isCalledOff) {
        await screen.show(null);
        return;
      }
      await stage.lift(stage.deck.views.has(id) ? id : null, quick);
      const sinceOpen = screen.landed();
      await stage.details({ zoom: content.kind === 'text' });
      if (!this.#isCalledOff) screen.showAfter(true);
      log.info('[first-box] result shown', {
        kind: content.kind,
        enterToLanded: Math.round(stage.times.landed - stage.times.enter),
        sinceOpen: sinceOpen === null ? -1 : Math.round(sinceOpen),
      });
    } catch (error) {
      const code = error instanceof NoCard ? error.code : (error as { code?: unknown })?.code;
      log.warn('[first-box] result not shown', { code: typeof code === 'string' ? code : 'error' });
    }
  }

  /** Back to the box; what is still moving ends at once. Answers when the box can be read in. */
  back(): Promise<void> {
    if (this.#playing) {
      this.#isCalledOff = true;
      this.#callOff();
      this.#stage.finishNow();
    }
    this.#goingBack ??= this.#goBack().finally(() => {
      this.#goingBack = null;
    });
    return this.#goingBack;
  }

  async #goBack(): Promise<void> {
    await this.#playing;
    if (this.#stage.resultOpen) await this.#close(false);
  }

  async #close(fast: boolean): Promise<void> {
    this.#screen.showAfter(false);
    await this.#stage.closeHero(fast);
    await this.#screen.show(null);
  }
}
