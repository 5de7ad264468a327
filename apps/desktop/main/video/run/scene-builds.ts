// What happens on a slide while it is spoken of: its author's own clicks, each at the phrase that speaks of it, or else
// boxes that come in and are stressed by themselves.
import type { InventoryItem, InventorySlide, PlayedClick, Rect } from '#shared/motion/video/inventory.ts';
import type { ClickBuild } from '#shared/motion/video/timeline.ts';
import { alignClicks } from '../design/align-clicks.ts';
import { designedBuilds, suggestBuilds } from '../design/builds.ts';
import { contentWords, MATCH_MIN } from '../design/match-score.ts';
import type { MotionDesign } from '../design/motion-design.ts';
import { byFirstPhrase } from '../render/render-copy.ts';

export type SpokenClick = PlayedClick & { phrase: number };

export function authoredClicks(
  { groups, boxes, plays }: InventorySlide,
  phrases: readonly string[],
): SpokenClick[] {
  const texts = new Map(
    boxes.flatMap(({ id, text, items }) => [
      [id, text] as const,
      ...items.map((item) => [item.id, item.text] as const),
    ]),
  );
  const clicks = groups.map((ids) => ids.map((id) => texts.get(id) ?? '').join(' '));
  return alignClicks(clicks, phrases).map((phrase, index) => ({
    ...(plays?.clicks[index] ?? { ms: 500, sounds: [] }),
    phrase,
  }));
}

/** In the order in which they play. */
export function slideBuilds(
  slide: InventorySlide,
  design: MotionDesign | undefined,
  phrases: readonly string[],
): ClickBuild[] {
  // What plays by itself has to come first, and a click of ours would go before it.
  if (slide.groups.length || slide.boxes.some(({ animated }) => animated)) return [];
  const builds = design?.steps.length ? designedBuilds(slide, design, phrases) : suggestBuilds(slide, phrases);
  let reached = 0;
  return [...builds].sort(byFirstPhrase).filter(({ phrases: own }) => {
    // A build plays to its end before the next one: of two that take turns, the later one is left out.
    const fits = (own[0] ?? 0) >= reached;
    if (fits) reached = own.at(-1) ?? reached;
    return fits;
  });
}

export function clicksOf(builds: readonly ClickBuild[]): SpokenClick[] {
  return builds.flatMap(({ ms, phrases }) => phrases.map((phrase) => ({ ms, sounds: [], phrase })));
}

/** For each phrase about a part of a page, the paragraph or picture in it that is spoken of; null where that isn't clear. */
export function spokenItems(
  items: readonly InventoryItem[],
  { x, y, w, h }: Rect,
  phrases: readonly string[],
): (string | null)[] {
  const shown = items.filter(
    ({ rect, private: isPrivate }) =>
      !isPrivate && rect.x >= x && rect.y >= y && rect.x + rect.w <= x + w && rect.y + rect.h <= y + h,
  );
  // One alone is all that there is to see.
  if (shown.length < 2) return [];
  return phrases.map((phrase) => {
    const heard = new Set(contentWords(phrase));
    // A phrase can reach from one paragraph into the next: the one with most of its words counts.
    const scores = shown.map(({ text }) => new Set(contentWords(text)).intersection(heard).size);
    const best = Math.max(...scores);
    const at = scores.indexOf(best);
    return best >= MATCH_MIN && scores.lastIndexOf(best) === at ? shown[at]!.id : null;
  });
}
