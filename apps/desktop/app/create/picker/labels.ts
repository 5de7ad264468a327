// What designs, and the words that describe them, are called.
import type { DesignKit } from '#shared/service/designs.ts';
import type { Translate } from '../../core/words/translate.ts';

/** Designs that share a name are told apart by the first of these on which they differ. */
export const AXES = ['register', 'audience', 'artDirection', 'mode', 'density'] as const;

export function facetValueText(t: Translate, axis: string, value: string): string {
  const key = `templateKit.facetValue.${axis}.${value}`;
  const text = t(key);
  if (text && text !== key) return text;
  return value.replaceAll('-', ' ').replace(/^./u, (first) => first.toUpperCase());
}

/** By the slug, the label of each design. */
export function disambiguate(results: readonly DesignKit[], t: Translate): ReadonlyMap<string, string> {
  const groups = Map.groupBy(results, ({ displayName }) => displayName);
  const labels = new Map<string, string>();
  for (const [name, kits] of groups) {
    const axis = AXES.find((one) => new Set(kits.map((kit) => kit[one])).size > 1);
    for (const kit of kits) {
      const value = axis && kit[axis];
      labels.set(kit.slug, value ? `${name} · ${facetValueText(t, axis, value)}` : name);
    }
  }
  return labels;
}
