// How the toolbar's own icons are drawn: in lines of the text's colour. Parts that are only hinted at are fainter.
import type { ReactNode } from 'react';

export type ToolbarIcon = () => ReactNode;

export const iconProps = {
  width: 18,
  height: 18,
  viewBox: '0 0 24 24',
  fill: 'none',
  stroke: 'currentColor',
  strokeWidth: 1.8,
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
  'aria-hidden': true,
} as const;

export const DOC_ICON = { ...iconProps, strokeWidth: 1.7 } as const;

/** An icon of paths: those after the first are `faint`, `strong` or filled as their name says. */
export function lines(
  path: string,
  more: { faint?: string; strong?: string; filled?: ReactNode } = {},
  props: typeof iconProps | typeof DOC_ICON = iconProps,
): ToolbarIcon {
  return () => (
    <svg {...props}>
      <path d={path} />
      {more.faint && <path d={more.faint} opacity={0.45} />}
      {more.strong && <path d={more.strong} strokeWidth={2.6} />}
      {more.filled && (
        <g fill="currentColor" stroke="none">
          {more.filled}
        </g>
      )}
    </svg>
  );
}
