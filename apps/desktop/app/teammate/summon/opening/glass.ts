// The panel's ground where the theme isn't the app's own: in a window of its own, and inside a teammate's root that follows a
// theme of its own. There it is read from `data-theme` ("light", "dark"; without it, the system decides), `data-glass`
// ("native" where the desktop shines through the window) and `data-transparency` ("reduce").

/** A teammate's root whose theme is its own. */
export const OWN = '.tm[data-own="1"]';
/** The panel in a window of its own. */
export const OWN_WINDOW = '[data-summon="window"]';

const PALETTES = {
  light: palette('light'),
  dark: palette('dark'),
  nativeLight: palette('light', 72),
  nativeDark: palette('dark', 62),
};
/** Whoever can't read on it has it solid, whatever else holds. */
const SOLID = ground().replaceAll(';', ' !important;');

/** Of the ground, so many hundredths hide what lies behind the window. */
function palette(scheme: 'light' | 'dark', opaque = 100): string {
  return `--sm-scheme: ${scheme}; ${ground(opaque)}`;
}

function ground(opaque = 100): string {
  if (opaque === 100) return '--sm-ground: var(--ds-raised); --sm-behind: none;';
  const colour = `color-mix(in srgb, var(--ds-raised) ${opaque}%, transparent)`;
  return `--sm-ground: ${colour}; --sm-behind: blur(30px) saturate(1.6);`;
}

/**
 * Rules for the scope, where later ones win. Dark holds for `darkScope` alone, and for `forcedDark` whatever theme there is.
 * Each takes a list of selectors.
 */
export function glassCss(scope: string, darkScope = scope, forcedDark?: string): string {
  const ownDark = having(darkScope, ':not([data-theme="light"])');
  const dark = having(darkScope, '[data-theme="dark"]');
  const native = '[data-glass="native"]';
  return [
    rule(scope, PALETTES.light),
    inDarkSystem(rule(ownDark, PALETTES.dark)),
    rule(forcedDark ? `${dark}, ${forcedDark}` : dark, PALETTES.dark),
    rule(having(scope, native), PALETTES.nativeLight),
    inDarkSystem(rule(having(ownDark, native), PALETTES.nativeDark)),
    rule(having(dark, native), PALETTES.nativeDark),
    `@media (prefers-reduced-transparency: reduce) { ${rule(scope, SOLID)} }`,
    rule(having(scope, '[data-transparency="reduce"]'), SOLID),
  ].join('\n');
}

function rule(selectors: string, style: string): string {
  return `${selectors} { ${style} }`;
}

function inDarkSystem(css: string): string {
  return `@media (prefers-color-scheme: dark) { ${css} }`;
}

function having(selectors: string, attribute: string): string {
  return selectors.replaceAll(/(?=,|$)/g, attribute);
}
