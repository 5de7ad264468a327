// The colours of series that stand beside each other, light and dark. Each also has its name in a legend.

export const SERIES_COLORS: readonly string[] = [
  'var(--ds-accent)',
  'light-dark(#b5561a, #f0a878)',
  'light-dark(#1f5aa8, #8fbdf0)',
  'light-dark(#a87412, #e7b765)',
  'light-dark(#6b3fa0, #c3a1ec)',
  'light-dark(#4d7c2a, #a9d47f)',
  'light-dark(#a02c5a, #f09abb)',
  'light-dark(#3f5c6b, #9fbccb)',
];

/** Of what is left over. */
export const OTHER_COLOR = 'var(--ds-ink-3)';
