// Small drawings of the settings, in the colour of the text beside them.
import type { ReactNode, SVGProps } from 'react';

/**
 * The shared frame: an outline without fill on a 24 by 24 grid, scaled to `size`. The other props
 * are spread last, so they win over the defaults. It is hidden from screen readers, so the text
 * beside it must carry the meaning.
 */
function Glyph({ size, ...more }: SVGProps<SVGSVGElement> & { size: number }): ReactNode {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
      {...more}
    />
  );
}

/**
 * The stroke scales with the drawing: 1.9 on the grid at size 17 is about 1.35 pixels wide.
 */
export function KeyIcon(): ReactNode {
  return (
    <Glyph size={17} strokeWidth={1.9}>
      <circle cx="8" cy="15.5" r="4.5" />
      <path d="M11.3 12.3 20 3.6M16.4 7.2l3 3M13.4 10.2l2 2" />
    </Glyph>
  );
}

export function PhoneIcon(): ReactNode {
  return (
    <Glyph size={17} strokeWidth={1.9}>
      <rect x="6.5" y="2.5" width="11" height="19" rx="2.5" />
      <path d="M11 18.5h2" />
    </Glyph>
  );
}

export function ITeamSm(): ReactNode {
  return (
    <Glyph size={15} strokeWidth={1.8}>
      <circle cx="9" cy="8" r="3.5" />
      <path d="M2.5 20a6.5 6.5 0 0 1 13 0M15.5 4.8a3.5 3.5 0 0 1 0 6.4M18 14.2a6.5 6.5 0 0 1 3.5 5.8" />
    </Glyph>
  );
}

/**
 * The two `h.01` strokes are almost without length, and show as dots only because of the round
 * line caps.
 */
export function IFirmSm(): ReactNode {
  return (
    <Glyph size={15} strokeWidth={1.8}>
      <path d="M5 21V4.5A1.5 1.5 0 0 1 6.5 3h11A1.5 1.5 0 0 1 19 4.5V21M3 21h18M10 21v-5h4v5M9 8h.01M15 8h.01" />
    </Glyph>
  );
}
