// How the sidebar and its entries stand: beside the section, or as a drawer over it where there is no room for both.
import type { CSSProperties } from 'react';

export function sidebarStyleFor(isMobile: boolean, open: boolean): CSSProperties {
  if (!isMobile) return { position: 'sticky', top: 0, height: '100vh' };
  return {
    position: 'fixed',
    insetBlock: 0,
    left: 0,
    zIndex: 3,
    width: 'min(82vw, 300px)',
    transform: open ? 'none' : 'translateX(-100%)',
    transition: 'transform 0.25s var(--ds-ease)',
    boxShadow: open ? 'var(--ds-shadow-3)' : 'none',
  };
}

/** The bar has its place beside each entry, so that no name moves. */
export function navItemStyle(active: boolean): CSSProperties {
  return {
    width: '100%',
    textAlign: 'left',
    fontSize: 13,
    borderLeft: `3px solid ${active ? 'var(--ds-accent)' : 'transparent'}`,
    background: active ? 'var(--ds-paper)' : undefined,
  };
}
