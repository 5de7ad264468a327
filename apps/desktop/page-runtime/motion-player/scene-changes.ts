// How one scene gives way to the next.

/** The share of the change that is done, from 0 to 1, for the scene that comes and the one that goes. */
type Change = (coming: CSSStyleDeclaration, going: CSSStyleDeclaration, done: number) => void;

export const CHANGE_SECONDS = 0.75;

export function changeScenes(
  kind: string | undefined,
  coming: HTMLElement,
  going: HTMLElement,
  done: number,
): void {
  rest(coming);
  rest(going);
  if (done >= 1) return;
  const change = kind !== undefined && Object.hasOwn(CHANGES, kind) ? CHANGES[kind]! : CHANGES.fade!;
  change(coming.style, going.style, done < 0.5 ? 4 * done ** 3 : 1 - (-2 * done + 2) ** 3 / 2);
}

export function rest({ style }: HTMLElement): void {
  style.opacity = style.transform = style.clipPath = '';
}

const CHANGES: Record<string, Change> = {
  fade(coming, going, done) {
    coming.opacity = String(done);
    going.opacity = String(1 - done);
    going.transform = `scale(${1 + done * 0.03})`;
  },
  slide(coming, going, done) {
    coming.transform = `translateX(${(1 - done) * 100}%)`;
    going.transform = `translateX(${-done * 100}%)`;
  },
  wipe(coming, going, done) {
    coming.clipPath = `inset(0 0 0 ${(1 - done) * 100}%)`;
    going.clipPath = `inset(0 ${done * 100}% 0 0)`;
  },
  zoom(coming, going, done) {
    coming.opacity = String(done);
    coming.transform = `scale(${0.9 + done * 0.1})`;
    going.opacity = String(1 - done);
    going.transform = `scale(${1 + done * 0.25})`;
  },
};
