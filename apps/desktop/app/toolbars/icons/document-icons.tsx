// What a document's tools put into the text, drawn as it stands there.
import { Bookmark, ChartColumn, ListChecks, Sheet, Sigma, Superscript } from 'lucide-react';
import type { ReactNode } from 'react';
import { DOC_ICON, lines, type ToolbarIcon } from './icon-lines.tsx';

/**
 * Each export is a component without props that draws one icon at 18 pixels. Some wrap a lucide
 * icon with the shared SIZE, some are built by doc() from path strings, and those that need
 * dashes, a second size or no stroke write out their own svg. The latter two take their basic look
 * from DOC_ICON.
 */
const SIZE = { size: 18, strokeWidth: 1.7, 'aria-hidden': true } as const;
/**
 * The sheet that header and footer share, from y 3 to 21; their bars at 7 and 17 tell them apart.
 */
const PAGE = 'M6 3h12v18H6z';

export const DocTableIcon: ToolbarIcon = () => <Sheet {...SIZE} />;
export const DocChecklistIcon: ToolbarIcon = () => <ListChecks {...SIZE} />;
export const DocChartIcon: ToolbarIcon = () => <ChartColumn {...SIZE} />;
export const DocBookmarkIcon: ToolbarIcon = () => <Bookmark {...SIZE} />;
/**
 * The plus keeps the 24-unit viewBox at 8 pixels, a third of the scale, so a stroke of 4 comes out
 * about 1.3 pixels wide.
 */
export const DocEquationIcon: ToolbarIcon = () => (
  <span style={{ display: 'inline-flex', alignItems: 'center' }}>
    <Sigma {...SIZE} />
    <svg {...DOC_ICON} width={8} height={8}>
      <path d="M12 4v16M4 12h16" strokeWidth={4} />
    </svg>
  </span>
);
export const DocInlineEquationIcon: ToolbarIcon = () => <Superscript {...SIZE} />;
export const DocDrawingIcon = doc(
  'M3 5h18v14H3z',
  'M13 15l3-6 3 6M8 12m-2.5 0a2.5 2.5 0 1 0 5 0a2.5 2.5 0 1 0-5 0',
);
export const DocColumnsIcon = doc('M3 6h7M3 10h7M3 14h7M3 18h5M14 6h7M14 10h7M14 14h7M14 18h5');
export const DocOneColumnIcon = doc('M6 6h12M6 10h12M6 14h12M6 18h8');
/**
 * Written out because lines() has no way to pass a dash pattern.
 */
export const DocColumnBreakIcon: ToolbarIcon = () => (
  <svg {...DOC_ICON}>
    <path d="M3 5h7M3 9h7M14 5h7M14 9h7M14 13h7M14 17h5" />
    <path d="M4 14h4c2 0 2 5 4 5" strokeDasharray="2 2.6" />
  </svg>
);
export const DocCoverIcon = doc('M4 3h16v18H4zM4 9h16', 'M8 13h8M8 16.5h5');
export const DocTocIcon = doc('M3 6h12M5 10h8M5 14h9M3 18h11', 'M19 6h2M19 10h2M19 14h2M19 18h2');
export const DocPageBreakIcon: ToolbarIcon = () => (
  <svg {...DOC_ICON}>
    <path d="M5 4h14M5 8h10M5 16h14M5 20h10" />
    <path d="M3 12h18" strokeDasharray="2.4 2.6" />
  </svg>
);
export const DocFootnoteIcon = doc('M3 6h11M18 4v4M3 14h6', 'M3 17.5h14M3 21h10');
/**
 * The undefined skips the faint part, so the bar lands in the strong one.
 */
export const DocRunningHeaderIcon = doc(PAGE, undefined, 'M9 7h6');
export const DocRunningFooterIcon = doc(PAGE, undefined, 'M9 17h6');
export const DocFigureCaptionIcon = doc('M4 3h16v12H4zM4 13l5-5 4 4 2-2 5 4M8 20h8');
export const DocTableCaptionIcon = doc('M4 3h16v12H4zM4 7h16M12 7v8M8 20h8');
/**
 * The middle line is drawn twice, the second time wider on top of the first.
 */
export const DocDividerIcon = doc('M3 12h18', 'M5 5h14M5 19h14', 'M3 12h18');
export const DotsIcon: ToolbarIcon = () => (
  <svg {...DOC_ICON} fill="currentColor" stroke="none">
    {[5, 12, 19].map((cx) => (
      <circle key={cx} cx={cx} cy={12} r={1.9} />
    ))}
  </svg>
);

/**
 * Has to stay a function declaration: the constants above call it while the module loads, which
 * only hoisting allows.
 */
function doc(path: string, faint?: string, strong?: string, filled?: ReactNode): ToolbarIcon {
  return lines(path, { faint, strong, filled }, DOC_ICON);
}
