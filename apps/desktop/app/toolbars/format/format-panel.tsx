// Everything about the look of the selected words or element, in one panel.
import { Bold, Italic, RemoveFormatting, Strikethrough, Underline } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import {
  COLOR_MODE_COMMAND,
  type ColorMode,
  ensureToolPartsStyles,
  IconBtn,
} from '../../editor/popup/tools/tool-parts.tsx';
import { FontPicker } from '../fonts/font-picker.tsx';
import { AlignGlyph } from '../selection/glyphs.tsx';
import { ColorGrid } from './color-grid.tsx';
import { ALIGNMENTS, FORMAT_FEATURE, type FormatReadout, readoutAfter } from './format-readout.ts';
import { SizeField } from './size-field.tsx';

/**
 * The panel takes look only as its starting state and from then on keeps its own readout.
 */
export interface FormatPanelProps {
  canEdit: boolean;
  /** The look of the selection when the panel opens. */
  look: FormatReadout;
  /** Words of the selection. */
  text: string;
  /**
   * Gets previews and their reverts as well as the commands that stay.
   */
  onFormatCommand(action: ToolbarAction): void;
  /** More buttons, for tools that have no place of their own. */
  children?: ReactNode;
}

/**
 * Each key is at once a command, a field of FormatReadout and the end of a 'format.' text key, so
 * a new mark needs all three under the same name.
 */
const MARKS = { bold: Bold, italic: Italic, underline: Underline, strikethrough: Strikethrough } as const;
/**
 * The order of the tabs.
 */
const MODES: readonly ColorMode[] = ['text', 'highlight', 'fill', 'border'];
const MODE_TEXT: Record<ColorMode, string> = {
  text: 'format.textColor',
  highlight: 'format.highlight',
  fill: 'format.fill',
  border: 'format.borderColor',
};
/**
 * Each row holds the command, the key of its text and the sizes offered in px. The command also
 * picks the current value from widths, and 999 is shown as a word instead of a number.
 */
const PX_FIELDS = [
  ['borderWidth', 'format.borderWidth', [0, 1, 2, 4, 8]],
  ['borderRadius', 'format.corners', [0, 4, 8, 16, 999]],
] as const;

/**
 * Buttons and fields go through fire, which sends the command and moves the panel's own readout
 * along. Font previews call onFormatCommand directly, so that trying out fonts is neither counted
 * as use nor shown as the chosen font.
 */
export function FormatPanel({ canEdit, look, text, onFormatCommand, children }: FormatPanelProps): ReactNode {
  const { t } = useTranslation();
  ensureToolPartsStyles();
  // Only the look of the first render is used. A later look prop changes nothing until the panel
  // is mounted anew.
  const [now, setNow] = useState(look);
  // Also the key of the ColorGrid, so another tab mounts a fresh grid. This drops the own colour
  // shown for the old mode and reads the recent colours again.
  const [mode, setMode] = useState<ColorMode>('text');
  // The one way for lasting changes. The check of canEdit comes first, so a read-only panel sends
  // nothing, counts nothing and keeps its readout, even for the colour tiles, which are not
  // disabled.
  const fire = (command: CommandName, value?: string) => {
    if (!canEdit) return;
    // Commands such as bold go out without a value key at all. An empty string is still sent, as
    // only undefined counts as no value.
    onFormatCommand(value === undefined ? { command } : { command, value });
    // Commands without an entry, such as fontName or removeFormat, are carried out but not
    // counted.
    const feature = FORMAT_FEATURE[command];
    if (feature) trackFeature(feature, { variant: command });
    // Worked out from the state before and not from now, so two commands ahead of the next render
    // both take effect: bold and then italic leaves both on.
    setNow((before) => readoutAfter(before, command, value));
  };
  // Joins each mode to its field in the readout, whose names differ: fill reads bg. The dots on
  // the tabs and the selected tile both come from here.
  const colors = { text: now.color, highlight: now.highlight, fill: now.bg, border: now.borderColor };
  // Keyed by command, so that the rows of PX_FIELDS can look up their value. The command
  // borderRadius reads radius.
  const widths = { borderWidth: now.borderWidth, borderRadius: now.radius };
  return (
    <div className="fpn">
      <div className="fpn-row">
        <FontPicker
          value={now.fontFamily}
          disabled={!canEdit}
          text={text}
          onPick={({ stack }) => fire('fontName', stack)}
          onPreview={(font) =>
            onFormatCommand(
              font ? { command: 'previewFont', value: font.stack } : { command: 'revertFontPreview' },
            )
          }
        />
        <SizeField
          size={now.size}
          label={t('format.fontSize')}
          disabled={!canEdit}
          onApply={(size, command) => fire(command, `${size}px`)}
        />
      </div>
      <div className="fpn-row">
        {(Object.keys(MARKS) as (keyof typeof MARKS)[]).map((name) => {
          // Held in a capitalised name because JSX takes a lower-case tag for an HTML element.
          const Icon = MARKS[name];
          return (
            <IconBtn
              key={name}
              title={t(`format.${name}`)}
              pressed={now[name]}
              disabled={!canEdit}
              onClick={() => fire(name)}
            >
              <Icon size={16} aria-hidden="true" />
            </IconBtn>
          );
        })}
        <IconBtn title={t('format.clear')} disabled={!canEdit} onClick={() => fire('removeFormat')}>
          <RemoveFormatting size={16} aria-hidden="true" />
        </IconBtn>
        <span className="pb-line" />
        {ALIGNMENTS.map(([command, align]) => (
          <IconBtn
            key={align}
            title={t(ALIGN_TEXT[align])}
            pressed={now.align === align}
            disabled={!canEdit}
            onClick={() => fire(command)}
          >
            <AlignGlyph align={align} />
          </IconBtn>
        ))}
      </div>
      {children && <div className="fpn-row">{children}</div>}
      <div className="fpn-modes" role="tablist">
        {MODES.map((each) => (
          <button
            key={each}
            type="button"
            role="tab"
            aria-selected={each === mode}
            data-testid={`color-mode-${each}`}
            onClick={() => setMode(each)}
          >
            <span className="fpn-dot" style={{ background: colors[each] ?? 'transparent' }} />
            {t(MODE_TEXT[each])}
          </button>
        ))}
      </div>
      <ColorGrid
        key={mode}
        mode={mode}
        color={colors[mode]}
        onPick={(color) => fire(COLOR_MODE_COMMAND[mode], color)}
      />
      {PX_FIELDS.map(([command, key, sizes]) => (
        <div key={command} className="fpn-row">
          <span className="fpn-name">{t(key)}</span>
          {sizes.map((size) => (
            <button
              key={size}
              type="button"
              className="fpn-size"
              aria-pressed={widths[command] === size}
              disabled={!canEdit}
              onClick={() => fire(command, `${size}px`)}
            >
              {size === 999 ? t('format.round') : size}
            </button>
          ))}
        </div>
      ))}
    </div>
  );
}

/**
 * May stand below the component, since it is read only when the panel renders, after the whole
 * module has run.
 */
const ALIGN_TEXT = {
  left: 'format.alignLeft',
  center: 'format.alignCenter',
  right: 'format.alignRight',
  justify: 'format.alignJustify',
} as const;
