// What can be put into any page.
import {
  Bug,
  History,
  Image,
  LayoutGrid,
  Link2,
  MailPlus,
  MessageSquare,
  Music2,
  Presentation,
  QrCode,
  Redo2,
  Save,
  Sheet,
  SquareCheckBig,
  UserPlus,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { AiMark } from '../../core/kit/marks/ai-mark.tsx';
import { iconProps, lines, type ToolbarIcon } from './icon-lines.tsx';

/**
 * Components without props, each drawing one icon. Those from lucide share SIZE, the single-colour
 * ones of the app's own come from lines(), and those with dashes or a colour of their own spread
 * iconProps into an svg. The fainter and filled parts lie over the first path, in the order in
 * which lines() draws them.
 */
const SIZE = { size: 18, strokeWidth: 1.8, 'aria-hidden': true } as const;

export const SaveIcon: ToolbarIcon = () => <Save {...SIZE} />;
export const LiveRedoIcon: ToolbarIcon = () => <Redo2 {...SIZE} />;
export const ImageIcon: ToolbarIcon = () => <Image {...SIZE} />;
export const AudioIcon: ToolbarIcon = () => <Music2 {...SIZE} />;
export const GalleryIcon: ToolbarIcon = () => <LayoutGrid {...SIZE} />;
export const PresentationIcon: ToolbarIcon = () => <Presentation {...SIZE} />;
export const LinkIcon: ToolbarIcon = () => <Link2 {...SIZE} />;
/**
 * The same component under a second name, so a change to LinkIcon shows in both.
 */
export const IconLinkedLook: ToolbarIcon = LinkIcon;
export const DataIcon: ToolbarIcon = () => <Sheet {...SIZE} />;
export const CheckboxIcon: ToolbarIcon = () => <SquareCheckBig {...SIZE} />;
export const BugIcon: ToolbarIcon = () => <Bug {...SIZE} />;
export const InviteIcon: ToolbarIcon = () => <MailPlus {...SIZE} />;
export const InviteToEditIcon: ToolbarIcon = () => <UserPlus {...SIZE} />;
export const HistoryIcon: ToolbarIcon = () => <History {...SIZE} />;
export const CommentIcon: ToolbarIcon = () => <MessageSquare {...SIZE} />;
export const QrIcon: ToolbarIcon = () => <QrCode {...SIZE} />;
export const AISparkleIcon: ToolbarIcon = () => <AiMark size={18} />;

/**
 * The frame is dashed and the letter inside is heavier than the 1.8 of iconProps, which is why
 * each path sets its own stroke.
 */
export const TextBoxIcon: ToolbarIcon = () => (
  <svg {...iconProps}>
    <path d="M4 4h16v16H4z" strokeDasharray="3 2.8" />
    <path d="M8.5 8.5h7M12 8.5v7.5" strokeWidth={2.2} />
  </svg>
);
/**
 * The dot is passed as an element, not a path string, because the filled part is put as it is into
 * a group with fill and no stroke.
 */
export const InputBoxIcon = lines('M3 8h18v8H3z', {
  faint: 'M10 12h7',
  filled: <circle cx={7} cy={12} r={1.3} />,
});
/**
 * Two arcs of radius 4 around 7,12 make the ring, as a path has no circle command; the filled dot
 * has the same centre.
 */
export const RadioIcon = lines('M7 12m-4 0a4 4 0 1 0 8 0a4 4 0 1 0-8 0', {
  faint: 'M14.5 9.5H21M14.5 14.5H19',
  filled: <circle cx={7} cy={12} r={1.8} />,
});
export const FormIcon = lines('M4 3h16v18H4zM8 7h8M8 10.5h8v3H8z', { filled: <path d="M8 16.5h4v2H8z" /> });
export const DataCardIcon = lines('M3 5h18v14H3zM3 9.5h18M12 5v4.5', { faint: 'M7 13h10M7 16h6' });
export const DropdownIcon = lines('M3 8h18v8H3zM14.5 11l2 2 2-2');
export const ExplainerIcon = lines('M3 4h18v12H3zM8 20h8', {
  faint: 'M16 8c1.2 1.2 1.2 2.8 0 4M18.3 6.8c2 2 2 4.4 0 6.4',
  filled: <path d="M8.5 7.2v5.6l4.6-2.8z" />,
});
/**
 * The stroke stands after the spread and so replaces currentColor: this icon doesn't follow the
 * colour of the text around it.
 */
export const AIBlockIcon: ToolbarIcon = () => (
  <svg {...iconProps} stroke="#0f766e">
    <rect x={3} y={3} width={18} height={18} rx={4} />
    <path d="M7 16l2.5-8L12 16M7.9 13.4h3.2M16 8v8" />
  </svg>
);
export const IconWritingSuggestions = lines('M4 20h12M5 15.5 13.5 7l2.5 2.5L7.5 18H5z', {
  filled: <path d="M19 2.5l.9 2.1 2.1.9-2.1.9-.9 2.1-.9-2.1-2.1-.9 2.1-.9z" />,
});
/**
 * Both ends get a dot here. The arrows below pass only their start, since the head marks the other
 * end.
 */
export const LineIcon = lines('M6 18 18 6', { filled: ends([5, 19], [19, 5]) });
export const ArrowLineIcon = lines('M6 18 18.5 5.5M12.5 5h6.5v6.5', { filled: ends([5, 19]) });
export const ElbowIcon = lines('M5 6h8v12h7M17 15l3 3-3 3', { filled: ends([4, 6]) });
export const CurveIcon = lines('M5 18c9 0 5-12 14-12M16 3l3 3-3 3', { filled: ends([4, 18]) });
export const ShapeIcon = lines(
  'M9 9m-6 0a6 6 0 1 0 12 0a6 6 0 1 0-12 0M12 15.5V19a2 2 0 0 0 2 2h5a2 2 0 0 0 2-2v-5a2 2 0 0 0-2-2h-3.5',
);

/**
 * Hoisted, as the constants above call it while the module loads. The x serves as the key, so two
 * points of one icon must differ in x.
 */
function ends(...points: [x: number, y: number][]): ReactNode {
  return points.map(([cx, cy]) => <circle key={cx} cx={cx} cy={cy} r={1.9} />);
}
