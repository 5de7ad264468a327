/**
 * The steps of one slide, played click by click, forwards and back. What a click shows is worked out from how many builds
 * have been played, so that any place in the slide can be shown at once.
 */
import { type Build, buildsOf, delaysOf, endOfClick } from '#shared/motion/builds.ts';
import { AWAY_ATTR } from '#shared/motion/dom/away-parts.ts';
import { paragraphsIn } from '#shared/motion/dom/paragraphs.ts';
import { motionEffect } from '#shared/motion/effects.ts';
import { MOTION_ATTR, parseMotionSteps, slideMotionSequence } from '#shared/motion/steps.ts';
import { type PlayedEffect, playEffect } from './build-effects.ts';
import { watchPlay } from './played.ts';
import { playSound } from './sounds.ts';

export interface SlideMotion {
  /** Something is moving. */
  readonly running: boolean;
  /** How many builds play by themselves when the slide comes. */
  readonly autoCount: number;
  /** Every build has been played, or is playing. */
  readonly isDone: boolean;
  /** Nothing has been played yet. */
  readonly isFresh: boolean;
  /** A click has been played, so there is something to take back. */
  readonly canGoBack: boolean;
  /** Nothing has been played yet. */
  reset(): void;
  /** Plays the builds of one click, beginning with this one. */
  play(from: number): void;
  finishAll(): void;
  /** Plays the next click; false when there is none. */
  next(): boolean;
  /** Takes the last click back; false when there was none. */
  back(): boolean;
}

export type MovingSlide = HTMLElement & { __lxpMotion?: SlideMotion };

/** A slide has one player, which it carries. Without one, and without `create`, the answer is null. */
export function playerFor(slide: MovingSlide, create: true): SlideMotion;
export function playerFor(slide: MovingSlide, create?: boolean): SlideMotion | null;
export function playerFor(slide: MovingSlide, create = false): SlideMotion | null {
  if (!slide.__lxpMotion && create) slide.__lxpMotion = slideMotion(slide);
  return slide.__lxpMotion ?? null;
}

function slideMotion(slide: HTMLElement): SlideMotion {
  const boxes = [...slide.querySelectorAll<HTMLElement>(`[${MOTION_ATTR}]`)];
  const sequence = slideMotionSequence(
    boxes.map((key) => ({ key, steps: parseMotionSteps(key.getAttribute(MOTION_ATTR)) })),
  );
  const builds = buildsOf(sequence, (box) => paragraphsIn(box).length);
  const autoCount = builds[0]?.start === 'click' ? 0 : endOfClick(builds, 0);
  let done = 0;
  let playing: PlayedEffect[] = [];
  let stopWatching = () => {};
  let isRunning = false;

  const showAt = (count: number) => {
    stopWatching();
    isRunning = false;
    for (const { animations, end } of playing) {
      for (const animation of animations) animation.cancel();
      end?.();
    }
    done = count;
    for (const [el, isAway] of whoIsAway(builds, count)) el.toggleAttribute(AWAY_ATTR, isAway);
    playing = builds
      .slice(0, count)
      .filter(isLasting)
      .map((build) => {
        const { animations } = playEffect(elementOf(build), slide, build, { delay: 0, isHidden: false });
        for (const animation of animations) animation.finish();
        return { animations };
      });
  };

  const lastClick = () => builds.findLastIndex(({ start }, index) => index < done && start === 'click');

  const player: SlideMotion = {
    get running() {
      return isRunning;
    },
    autoCount,
    get isDone() {
      return done >= builds.length;
    },
    get isFresh() {
      return done === 0;
    },
    get canGoBack() {
      return lastClick() >= 0;
    },
    reset: () => showAt(0),
    play(from) {
      showAt(from);
      const to = endOfClick(builds, from);
      const click = builds.slice(from, to);
      const delays = delaysOf(click);
      const started = click.map((build, index) => {
        const el = elementOf(build);
        const delay = delays[index]!;
        const isHidden = el.hasAttribute(AWAY_ATTR);
        if (motionEffect(build.step.effect)?.kind === 'entrance') el.removeAttribute(AWAY_ATTR);
        if (build.step.sound && !build.part) playSound(build.step.sound, delay);
        return playEffect(el, slide, build, { delay, isHidden });
      });
      playing.push(...started);
      done = to;
      isRunning = true;
      stopWatching = watchPlay(
        started.flatMap(({ animations }) => animations),
        () => showAt(to),
        () => {
          for (const { draw } of started) draw?.();
        },
      );
    },
    finishAll: () => showAt(builds.length),
    next() {
      if (player.isDone) return false;
      player.play(done);
      return true;
    },
    back() {
      const last = lastClick();
      if (last < 0) return false;
      showAt(last);
      return true;
    },
  };
  showAt(0);
  return player;
}

/** The first paragraph brings its box along, with all that isn't a paragraph; the last one takes it away. */
function elementOf({ key, step, part, parts }: Build<HTMLElement>): HTMLElement {
  const withBox = { entrance: 0, exit: parts - 1, emphasis: -1 }[motionEffect(step.effect)!.kind];
  return part === null || part === withBox ? key : (paragraphsIn(key)[part] ?? key);
}

/** Everything that comes or goes on the slide: whether it is away after so many builds. */
function whoIsAway(builds: readonly Build<HTMLElement>[], count: number): Map<HTMLElement, boolean> {
  const away = new Map<HTMLElement, boolean>();
  const note = (build: Build<HTMLElement>, isPlayed: boolean) => {
    const { kind } = motionEffect(build.step.effect)!;
    if (kind !== 'emphasis') away.set(elementOf(build), (kind === 'exit') === isPlayed);
  };
  // What comes next counts for whatever hasn't moved yet, so the later builds are gone through backwards.
  for (const build of builds.slice(count).reverse()) note(build, false);
  for (const build of builds.slice(0, count)) note(build, true);
  return away;
}

/** It changes how a box looks for the rest of the slide. */
function isLasting({ step }: Build<unknown>): boolean {
  return step.effect === 'grow';
}
