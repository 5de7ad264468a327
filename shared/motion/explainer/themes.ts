// The colours of explainers. Each theme has a ground, an ink, a card to stand things on, and four accents that go together.

export interface ExplainerPalette {
  bg: string;
  ink: string;
  card: string;
  colors: readonly [string, string, string, string];
}

export const PALETTES: Readonly<Record<string, ExplainerPalette>> = {
  paper: {
    bg: '#f6efe2',
    ink: '#2a251f',
    card: '#fffaf0',
    colors: ['#c2492f', '#2f6681', '#cf922f', '#5f8450'],
  },
  sunrise: {
    bg: '#ffe6d3',
    ink: '#41203a',
    card: '#fff6ee',
    colors: ['#dd4b26', '#77408a', '#ea9a33', '#2b7887'],
  },
  meadow: {
    bg: '#e6f0dc',
    ink: '#1d3125',
    card: '#f8fcf3',
    colors: ['#37803f', '#cb7a1c', '#30719b', '#a93e64'],
  },
  sky: { bg: '#e2edf9', ink: '#152c45', card: '#f8fbff', colors: ['#2a66ba', '#d8622c', '#258a7d', '#7d54b3'] },
  night: {
    bg: '#121828',
    ink: '#eef1fb',
    card: '#1e2740',
    colors: ['#ffb454', '#6fc3ff', '#ff8298', '#8ee39b'],
  },
  chalk: {
    bg: '#22302b',
    ink: '#f3f0e5',
    card: '#2e3e38',
    colors: ['#f2d16b', '#8fd6c2', '#f49a83', '#b9c7f2'],
  },
};

export function paletteOf(theme: string | undefined): ExplainerPalette {
  return (theme !== undefined && Object.hasOwn(PALETTES, theme) && PALETTES[theme]) || PALETTES.paper!;
}

/** The properties by which an explainer's page is coloured. */
export function pageColours(theme: string | undefined): [name: string, colour: string][] {
  const { bg, ink, card, colors } = paletteOf(theme);
  return [
    ['--lxp-bg', bg],
    ['--lxp-ink', ink],
    ['--lxp-card', card],
    ['--lxp-a', colors[0]],
  ];
}
