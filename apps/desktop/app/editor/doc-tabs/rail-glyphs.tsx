// The signs of the rail: it is hidden and shown, and its menu's rows.
import type { ReactNode } from 'react';

interface PanelGlyphProps {
  /** True on the button that hides the rail. */
  closing: boolean;
  size?: number;
}

/** A page with its rail; the arrow points where the rail will go. */
export function PanelGlyph({ closing, size = 15 }: PanelGlyphProps): ReactNode {
  return (
    <Icon size={size} className={`tr-panel-glyph ${closing ? 'is-closing' : 'is-opening'}`}>
      <rect x="3" y="4.5" width="18" height="15" rx="3" />
      <path d="M9 4.5v15" />
      <path className="tr-panel-arrow" d={closing ? 'M16.5 9.5L14 12l2.5 2.5' : 'M14 9.5l2.5 2.5-2.5 2.5'} />
    </Icon>
  );
}

interface IconProps {
  size?: number;
  strokeWidth?: number;
  className?: string;
  children: ReactNode;
}

export function Icon({ size = 15, strokeWidth = 1.7, className, children }: IconProps): ReactNode {
  return (
    <svg
      className={className}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {children}
    </svg>
  );
}

const MENU_PATHS = {
  rename: 'M4 20h4L19 9l-4-4L4 16zM13.5 6.5l4 4',
  subtab: 'M5 4v9a3 3 0 0 0 3 3h11M15 12l4 4-4 4',
  outdent: 'M20 4v9a3 3 0 0 1-3 3H6M10 12l-4 4 4 4',
  up: 'M12 19V5M6 11l6-6 6 6',
  down: 'M12 5v14M6 13l6 6 6-6',
  delete: 'M4 7h16M9 7V4h6v3M6 7l1 13h10l1-13',
} as const;

export function menuGlyph(name: keyof typeof MENU_PATHS): ReactNode {
  return (
    <Icon strokeWidth={1.9} className="tr-menu-glyph">
      <path d={MENU_PATHS[name]} />
    </Icon>
  );
}
