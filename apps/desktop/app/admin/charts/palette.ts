// The colours of the charts, light and dark.
export const CHART_C = {
  /** Of a series that has no colour of its own. */
  teal: 'var(--ds-accent)',
  /** The empty part of a track. */
  hair: 'var(--ds-line)',
  ink: 'var(--ds-ink)',
  muted: 'var(--ds-ink-2)',
  faint: 'var(--ds-ink-3)',
  border: 'var(--ds-line-strong)',
} as const;
