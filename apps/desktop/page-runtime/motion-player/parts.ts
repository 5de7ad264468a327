// What comes into a scene, when, and how. A part's look follows from the time alone, so any moment can be drawn at once.

export type Entrance = 'rise' | 'fade' | 'grow' | 'left' | 'right' | 'word' | 'drawn';

export interface Part {
  el: HTMLElement | SVGElement;
  /** Seconds after the start of the scene. */
  at: number;
  how: Entrance;
}

const SECONDS: Record<Entrance, number> = {
  rise: 0.7,
  fade: 0.6,
  grow: 0.75,
  left: 0.75,
  right: 0.75,
  word: 0.65,
  drawn: 1.3,
};

export function drawPart({ el, at, how }: Part, seconds: number): void {
  const progress = Math.min(1, Math.max(0, (seconds - at) / SECONDS[how]));
  const eased = settle(progress);
  const { style } = el;
  style.opacity = how === 'word' ? String(Math.min(1, progress * 3)) : String(Math.min(1, eased * 1.4));
  if (how === 'drawn') {
    style.strokeDasharray = progress < 1 ? '1' : '';
    style.strokeDashoffset = progress < 1 ? String(1 - eased) : '';
    return;
  }
  style.transform = progress === 1 ? '' : MOVES[how](1 - eased);
}

/** Quick at first, then coming to rest without a stop that one could see. */
export function settle(progress: number): number {
  return 1 - (1 - progress) ** 4;
}

const MOVES: Record<Exclude<Entrance, 'drawn'>, (left: number) => string> = {
  rise: (left) => `translateY(${left * 44}px)`,
  fade: () => '',
  grow: (left) => `scale(${1 - left * 0.14})`,
  left: (left) => `translateX(${-left * 70}px)`,
  right: (left) => `translateX(${left * 70}px)`,
  word: (left) => `translateY(${left * 105}%)`,
};
