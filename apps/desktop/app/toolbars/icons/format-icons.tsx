// How words, paragraphs and boxes look.
import {
  Italic,
  List,
  ListOrdered,
  SquareDashed,
  Strikethrough,
  TextAlignCenter,
  TextAlignEnd,
  TextAlignJustify,
  TextAlignStart,
} from 'lucide-react';
import { iconProps, type ToolbarIcon } from './icon-lines.tsx';

/**
 * Components without props that draw one icon each, at one shared size, for a toolbar to place.
 * The stroke is measured in lucide's 24-unit viewBox, so 1.8 at 17 pixels comes out at about 1.3
 * pixels.
 */
const SIZE = { size: 17, strokeWidth: 1.8, 'aria-hidden': true } as const;

export const ItalicIcon: ToolbarIcon = () => <Italic {...SIZE} />;
export const StrikethroughIcon: ToolbarIcon = () => <Strikethrough {...SIZE} />;
/**
 * Left and right are bound to lucide's start and end drawings. An svg isn't mirrored by the text
 * direction, so the picture stays the same in right-to-left text.
 */
export const AlignLeftIcon: ToolbarIcon = () => <TextAlignStart {...SIZE} />;
export const AlignCenterIcon: ToolbarIcon = () => <TextAlignCenter {...SIZE} />;
export const AlignRightIcon: ToolbarIcon = () => <TextAlignEnd {...SIZE} />;
export const AlignJustifyIcon: ToolbarIcon = () => <TextAlignJustify {...SIZE} />;
export const BulletListIcon: ToolbarIcon = () => <List {...SIZE} />;
export const NumberListIcon: ToolbarIcon = () => <ListOrdered {...SIZE} />;
/**
 * The dashes come with the lucide drawing; SIZE sets only scale and stroke.
 */
export const BorderIcon: ToolbarIcon = () => <SquareDashed {...SIZE} />;

/** A painter's palette with its paints. */
export const FillIcon: ToolbarIcon = () => (
  <svg {...iconProps}>
    <path d="M12 3a9 9 0 1 0 0 18c1.7 0 2-1.2 1.5-2.3-.7-1.5.2-2.7 1.8-2.7H17a4 4 0 0 0 4-4c0-5-4-9-9-9z" />
    <g stroke="none">
      <circle cx={7.5} cy={11.5} r={1.6} fill="#EF4444" />
      <circle cx={10} cy={7.3} r={1.6} fill="#22C55E" />
      <circle cx={14.5} cy={7} r={1.6} fill="#3B82F6" />
      <circle cx={17.5} cy={10.5} r={1.6} fill="#F59E0B" />
    </g>
  </svg>
);
