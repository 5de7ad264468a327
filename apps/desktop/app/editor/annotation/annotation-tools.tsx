// The bar from which the person takes a pen, a highlighter, an eraser or the laser pointer.
import { Eraser, Highlighter, MousePointer2, PenLine, Pointer, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import type { AnnotationTool } from './ink.ts';
import './annotation.css';

/**
 * One choice serves all the tools, so colour and width outlast a change of tool.
 */
export interface AnnotationChoice {
  /** Null: the page itself is used. */
  tool: AnnotationTool | null;
  color: string;
  /** How wide the lines are, from 0, the thinnest. */
  width: number;
}

export const INK_COLORS = ['#e5484d', '#f5a524', '#17a673', '#3b82f6', '#1c2321', '#ffffff'] as const;
/**
 * Width 1 is the middle step, so a pen taken up first draws 4 pixels wide.
 */
export const FIRST_CHOICE: AnnotationChoice = { tool: null, color: INK_COLORS[0], width: 1 };
/** In pixels, for each tool that leaves a mark. */
const INK_SIZES = { pen: [2, 4, 9], highlighter: [14, 24, 40] } as const;
/**
 * The place in this list is the `width` of a choice, so the order must match each row of
 * `INK_SIZES`.
 */
const WIDTHS = ['thin', 'medium', 'thick'] as const;

/**
 * The width is an index from 0 to 2, not pixels: a highlighter with width 2 gives 40. The eraser,
 * the laser and no tool give 0, as they leave no mark.
 */
export function sizeOf({ tool, width }: AnnotationChoice): number {
  return tool === 'pen' || tool === 'highlighter' ? INK_SIZES[tool][width]! : 0;
}

/**
 * Each row holds the tool, the end of its translation key and its icon. The name also serves as
 * React's key.
 */
const TOOLS = [
  [null, 'use', MousePointer2],
  ['pen', 'pen', PenLine],
  ['highlighter', 'highlighter', Highlighter],
  ['eraser', 'eraser', Eraser],
  ['laser', 'laser', Pointer],
] as const;

export function AnnotationTools(props: {
  choice: AnnotationChoice;
  hasInk: boolean;
  /** A page lies below, no slide. */
  isPage?: boolean;
  /**
   * Gets the whole choice with one field replaced, so the owner can store it as it comes.
   */
  onChoose(choice: AnnotationChoice): void;
  onClear(): void;
}): ReactNode {
  const { t } = useTranslation();
  const { choice, onChoose } = props;
  // The eraser and the laser use neither colour nor width. Both are hidden then but stay in the
  // choice, and are there again with the next pen.
  const hasColor = choice.tool === 'pen' || choice.tool === 'highlighter';
  // Only the button that puts the tools down has another name over a page.
  const nameOf = (name: string) => t(props.isPage && name === 'use' ? 'annotate.usePage' : `annotate.${name}`);
  return (
    <div className="an-tools" role="toolbar" aria-label={t('annotate.tools')} data-testid="annotation-tools">
      {TOOLS.map(([tool, name, Glyph]) => (
        <button
          key={name}
          type="button"
          aria-pressed={choice.tool === tool}
          aria-label={nameOf(name)}
          title={nameOf(name)}
          onClick={() => onChoose({ ...choice, tool })}
        >
          <Glyph size={18} aria-hidden="true" />
        </button>
      ))}
      {hasColor &&
        INK_COLORS.map((color, index) => (
          <button
            key={color}
            type="button"
            className="an-color"
            aria-pressed={choice.color === color}
            aria-label={t('annotate.color', { count: index + 1 })}
            style={{ color }}
            onClick={() => onChoose({ ...choice, color })}
          />
        ))}
      {hasColor &&
        WIDTHS.map((name, width) => (
          <button
            key={name}
            type="button"
            className="an-width"
            aria-pressed={choice.width === width}
            aria-label={t(`annotate.${name}`)}
            title={t(`annotate.${name}`)}
            onClick={() => onChoose({ ...choice, width })}
          />
        ))}
      {props.hasInk && (
        <button
          type="button"
          aria-label={t('annotate.clear')}
          title={t('annotate.clear')}
          onClick={props.onClear}
        >
          <Trash2 size={18} aria-hidden="true" />
        </button>
      )}
    </div>
  );
}
