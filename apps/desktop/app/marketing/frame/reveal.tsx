// How the public pages come alive: a title rises word by word, and what scrolls into view appears.
import {
  type CSSProperties,
  type ElementType,
  Fragment,
  type ReactNode,
  type RefObject,
  useLayoutEffect,
  useRef,
} from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';

const LAST_RISE = 14;
/** What lies above this part of the window's height is shown at once. */
const AT_ONCE = 0.92;

export interface RiseTitleProps {
  text: string;
  className?: string;
  as?: ElementType;
  testId?: string;
}

export function RiseTitle({
  text,
  className = 'mk-display',
  as: Title = 'h1',
  testId,
}: RiseTitleProps): ReactNode {
  const words = text.split(/\s+/).filter(Boolean);
  return (
    <Title className={className} data-testid={testId}>
      {words.map((word, index) => (
        <Fragment key={index}>
          {index > 0 && ' '}
          <span className="mk-w">
            <span className="mk-wi" style={{ '--mk-w': Math.min(index, LAST_RISE) } as CSSProperties}>
              {word}
            </span>
          </span>
        </Fragment>
      ))}
    </Title>
  );
}

/** Shows what has the class "mk-reveal" below the element that gets the answered reference. */
export function useReveal<Root extends HTMLElement = HTMLDivElement>(
  inputs: readonly unknown[] = [],
): RefObject<Root | null> {
  const root = useRef<Root>(null);
  useLayoutEffect(
    () => revealBelow(root.current),
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller says when there is more to show.
    inputs,
  );
  return root;
}

/** Works until the function that it answers is called; then nothing of what was to be seen stays hidden. */
function revealBelow(root: HTMLElement | null): (() => void) | undefined {
  const elements = [...(root?.querySelectorAll<HTMLElement>('.mk-reveal') ?? [])];
  if (prefersReducedMotion() || typeof IntersectionObserver === 'undefined') {
    show(elements);
    return;
  }
  const hidden = elements.filter((element) => element.dataset.mkIn !== '1');
  const bottom = (window.innerHeight || 800) * AT_ONCE;
  const near = hidden.filter((element) => element.getBoundingClientRect().top < bottom);
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target } of entries) {
        if (!isIntersecting) continue;
        show([target as HTMLElement]);
        observer.unobserve(target);
      }
    },
    { rootMargin: '0px 0px -8% 0px', threshold: 0.08 },
  );
  for (const element of hidden) {
    element.dataset.mkIn = '0';
    if (!near.includes(element)) observer.observe(element);
  }
  // They are drawn hidden once, or nothing would move.
  let frame = requestAnimationFrame(() => {
    frame = requestAnimationFrame(() => show(near));
  });
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
    show(near);
  };
}

export function Arrow({ size = 16 }: { size?: number }): ReactNode {
  return (
    <svg
      className="mk-arrow"
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.8}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d="M4 12h16M13.5 5.5 20 12l-6.5 6.5" />
    </svg>
  );
}

function show(elements: readonly HTMLElement[]): void {
  for (const element of elements) element.dataset.mkIn = '1';
}
