// Which of two layers is painted above the other, and how the upper one gets there.
import { createLogger } from '../../../core/log/logger.ts';

/** Raises the layer `top` above the layer `below`, where its own z-index can do it. */
export function liftAbove(top: HTMLElement, below: HTMLElement): void {
  if (top.contains(below) || below.contains(top)) return;
  const others = levels(below);
  for (const level of levels(top)) {
    const rival = others.find((other) => other !== level && contextOf(other) === contextOf(level));
    if (!rival) continue;
    if (level.contains(rival) || rival.contains(level)) return;
    const [ours, theirs] = [zOf(level), zOf(rival)];
    const isLater = Boolean(rival.compareDocumentPosition(level) & Node.DOCUMENT_POSITION_FOLLOWING);
    if (ours > theirs || (ours === theirs && isLater)) return;
    if (level !== top) {
      log.warn('[sheet-stack] cannot lift: the sheet sits in a lower stacking context', {
        layer: top.className.slice(0, 40),
      });
      return;
    }
    top.style.zIndex = String(theirs + 1);
    return;
  }
}

/** Whether what lies in the element is painted as one with it. */
export function formsContext(element: Element): boolean {
  if (element === document.documentElement) return true;
  const style = getComputedStyle(element);
  const hasLevel = style.zIndex !== 'auto';
  const parent = element.parentElement && getComputedStyle(element.parentElement).display;
  return (
    /fixed|sticky/.test(style.position) ||
    (style.position !== 'static' && hasLevel) ||
    (hasLevel && /flex|grid/.test(parent ?? '')) ||
    Number(style.opacity) < 1 ||
    style.transform !== 'none' ||
    style.filter !== 'none' ||
    style.isolation === 'isolate' ||
    style.mixBlendMode !== 'normal' ||
    !['', 'none'].includes(style.backdropFilter ?? '') ||
    /paint|layout|strict|content/.test(style.contain) ||
    /transform|opacity|filter/.test(style.willChange)
  );
}

/** The element, then those around it that form contexts. */
function levels(element: HTMLElement): HTMLElement[] {
  const around: HTMLElement[] = [element];
  for (let one = element.parentElement; one; one = one.parentElement) if (formsContext(one)) around.push(one);
  return around;
}

function contextOf(element: Element): Element | null {
  let one = element.parentElement;
  while (one && !formsContext(one)) one = one.parentElement;
  return one;
}

function zOf(element: Element): number {
  return Number.parseInt(getComputedStyle(element).zIndex, 10) || 0;
}

const log = createLogger('sheets');
