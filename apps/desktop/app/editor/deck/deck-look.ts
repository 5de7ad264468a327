// Which of a design's looks a deck wears: its colours and typefaces stand at the top of the design's styles.
import type { KitThemeOptions, ThemeChoice } from '#shared/service/designs.ts';

const COLOURS = ['ground', 'ink', 'primary', 'accent'];

/** A colour of the person's own is the strong one of the deck. */
export function deckLook(content: string, { colours, fonts }: KitThemeOptions): ThemeChoice {
  const styles = /<style data-lx-deck-design=[^>]*>\s*:root \{([^}]*)\}/.exec(content)?.[1] ?? '';
  const values = new Map([...styles.matchAll(/--(\w+): ([^;]*);/g)].map(([, name, value]) => [name!, value!]));
  const worn = COLOURS.map((name) => values.get(name)).join();
  const font = fonts.find(
    ({ stacks }) => stacks?.join('|') === `${values.get('display')}|${values.get('body')}`,
  );
  const colour = colours.find(({ swatches }) => swatches?.join() === worn)?.id;
  const own = colours[0]?.swatch === colours[0]?.swatches?.[0] ? 'ground' : 'primary';
  return { colour: colour ?? values.get(own) ?? 'default', font: font?.id ?? 'default' };
}
