// What a print has to know of a page, and what it asks of the browser: where a sheet had better not end.
import type { BreakHintReport } from '../capture-routines.ts';

/** Whether the page says anything about paper: an `@page` rule, or a rule for print that matches the pattern. */
export function pageDesignsItsOwnPrint(pattern: string): boolean {
  const wanted = new RegExp(pattern, 'i');
  const isPrint = (media: MediaList | undefined) => {
    const text = media?.mediaText.toLowerCase() ?? '';
    return text.includes('print') && !text.includes('not print');
  };
  const designs = (rules: CSSRuleList, inPrint: boolean): boolean =>
    [...rules].some((rule) => {
      if (rule instanceof CSSPageRule) return true;
      if (rule instanceof CSSMediaRule) return designs(rule.cssRules, inPrint || isPrint(rule.media));
      return inPrint && wanted.test(rule.cssText);
    });
  return [...document.styleSheets].some((sheet) => {
    try {
      return designs(sheet.cssRules, isPrint(sheet.media));
    } catch {
      // Of another origin.
      return false;
    }
  });
}

const KICKER = { letters: 60, heightPx: 60 };

export function applyBreakHintsInPage(args: {
  usableHeightPx: number;
  maxFraction: number;
  selector: string;
}): BreakHintReport {
  const report: BreakHintReport = { pinned: 0, released: 0, keptWithHeading: 0 };
  if (!document.body) return report;
  const most = args.usableHeightPx * args.maxFraction;
  // All are measured before any is changed, or each would lay the page out anew.
  const blocks = [...document.body.querySelectorAll<HTMLElement>(args.selector)].map(
    (element) => [element, element.getBoundingClientRect().height] as const,
  );
  const kickers = [...document.body.querySelectorAll('h1, h2, h3, h4, h5, h6')].flatMap((heading) => {
    const before = heading.previousElementSibling;
    const text = before?.textContent?.trim() ?? '';
    const isKicker =
      text && text.length <= KICKER.letters && before!.getBoundingClientRect().height <= KICKER.heightPx;
    return isKicker ? [before as HTMLElement] : [];
  });
  for (const [element, height] of blocks) {
    try {
      const isPinned = height > 0 && height <= most;
      setBreak(element, 'inside', isPinned ? 'avoid' : 'auto');
      report[isPinned ? 'pinned' : 'released']++;
    } catch {}
  }
  for (const kicker of kickers) {
    try {
      setBreak(kicker, 'after', 'avoid');
      report.keptWithHeading++;
    } catch {}
  }
  return report;
}

export function setBreak(element: HTMLElement, side: 'inside' | 'after', value: string): void {
  for (const name of [`break-${side}`, `page-break-${side}`])
    element.style.setProperty(name, value, 'important');
}

export function contentWidth(): number {
  return Math.max(document.documentElement.scrollWidth, document.body?.scrollWidth ?? 0);
}

/** The colour behind everything; empty when there is none. */
export function pageGround(): string {
  return (
    [document.documentElement, document.body]
      .map((element) => (element ? getComputedStyle(element).backgroundColor : ''))
      .find((color) => color && color !== 'rgba(0, 0, 0, 0)') ?? ''
  );
}

/** How many pictures of the page have not come. */
export function missingPictures(): number {
  return [...document.images].filter(
    (picture) => picture.currentSrc && picture.naturalWidth === 0 && picture.checkVisibility(),
  ).length;
}
