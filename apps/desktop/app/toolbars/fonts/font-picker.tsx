// The list of fonts: each in its own face, with the person's own words. A font is shown on the page before it is taken.
import { Check, ChevronDown } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useMemo, useRef, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { styleOnce } from '../../editor/popup/popup-styles.ts';
import { BarButton } from '../bar/bar-button.tsx';
import { BarPopover } from '../bar/bar-popover.tsx';
import { keepInPage } from '../bar/press.ts';
import { FONT_FAMILIES, FONT_GROUPS, type FontEntry, type FontGroup } from './font-families.ts';
import css from './font-picker.css?inline';
import { buildRows, indexOfValue, moveActive, type PickerRow } from './font-rows.ts';
import { sampleFor } from './font-sample.ts';
import { resolveFace } from './installed-faces.ts';
import { recentFonts, rememberFont } from './recent-fonts.ts';

export const ensureFontPickerStyles = styleOnce('lx-font-picker-css', css);

export interface FontPickerProps {
  /** A value of the offered fonts; empty for the page's own. */
  value: string;
  disabled?: boolean;
  /** Words of the selection, for the sample lines. */
  text: string;
  onPick(font: FontEntry): void;
  /** Shows a font on the page; null takes the preview back. */
  onPreview(font: FontEntry | null): void;
}

/**
 * A row must stay active this long before the page shows its font, so running down the list
 * doesn't restyle the page at each step.
 */
const PREVIEW_DELAY_MS = 70;
const MOVES = ['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End'];

/**
 * Keeps only how the panel was opened. The panel is mounted anew at each opening, so its search,
 * its recent fonts and its active row start fresh.
 */
export function FontPicker({ value, disabled, text, onPick, onPreview }: FontPickerProps): ReactNode {
  const { t } = useTranslation();
  ensureFontPickerStyles();
  const [opened, setOpened] = useState<{ anchor: Element; query: string; byKey: boolean } | null>(null);
  // A value that isn't offered falls back to the first entry, the page's own font.
  const font = FONT_FAMILIES.find((each) => each.value === value) ?? FONT_FAMILIES[0]!;
  const name = font.value ? font.label : t('fontPicker.ofPage');

  const onKey = (event: KeyboardEvent<HTMLButtonElement>) => {
    const { key, currentTarget } = event;
    // A single character without Ctrl, Alt or Meta counts as typing: 'g' opens the panel with 'g'
    // already searched. The space is left out here and opens it with an empty search.
    const types = key.length === 1 && key.trim() !== '' && !event.metaKey && !event.ctrlKey && !event.altKey;
    if (opened || disabled || !(types || ['ArrowDown', 'ArrowUp', 'Enter', ' '].includes(key))) return;
    // Otherwise Enter would also click the button, and onClick would close the panel just opened.
    event.preventDefault();
    setOpened({ anchor: currentTarget, query: types ? key : '', byKey: true });
  };
  return (
    <>
      <BarButton
        icon={null}
        className="fp-trigger"
        word={name}
        label={t('fontPicker.label', { font: name })}
        hint={t('fontPicker.title')}
        trailing={<ChevronDown size={13} strokeWidth={2.2} aria-hidden="true" />}
        disabled={disabled}
        aria-haspopup="listbox"
        aria-expanded={opened !== null}
        data-testid="font-picker"
        onMouseDown={keepInPage}
        onKeyDown={onKey}
        onClick={({ currentTarget }) =>
          setOpened(opened ? null : { anchor: currentTarget, query: '', byKey: false })
        }
      />
      {opened && (
        <FontPanel
          {...opened}
          value={value}
          text={text}
          onPreview={onPreview}
          onPick={(picked) => {
            // A pick closes the panel without taking the preview back, since onPick hands over the
            // font for good. Closing without a pick must send null, or the previewed font would
            // stay on the page.
            rememberFont(picked.value);
            setOpened(null);
            onPick(picked);
          }}
          onClose={() => {
            setOpened(null);
            onPreview(null);
          }}
        />
      )}
    </>
  );
}

interface FontPanelProps extends Omit<FontPickerProps, 'disabled'> {
  anchor: Element;
  query: string;
  onClose(): void;
}

/**
 * Labels and fonts form one flat list of rows, and active is an index into it. Keys, mouse and
 * search all change that index, while current is the row that is really highlighted, previewed and
 * taken by Enter.
 */
function FontPanel({ anchor, value, text, onPick, onPreview, onClose, ...first }: FontPanelProps): ReactNode {
  const { t } = useTranslation();
  const [query, setQuery] = useState(first.query);
  // Read once at opening, so the rows don't shift if the recent fonts change meanwhile.
  const [recents] = useState(recentFonts);
  const groups = useMemo(() => groupsToShow(value), [value]);
  const rows = useMemo(() => buildRows(groups, { query, recents, groupName: t }), [groups, query, recents, t]);
  const [active, setActive] = useState(() => indexOfValue(rows, value));
  const list = useRef<HTMLDivElement>(null);
  const id = useId();
  // After a search, active is -1, and it may also point at a label or past the end. The row is
  // then looked up without a value. With no rows there is none, so shown may be undefined.
  const current = rows[active]?.kind === 'font' ? active : indexOfValue(rows);
  // Opening the panel alone previews nothing. Once the person has moved, this stays true, so a
  // later search previews its highlighted row as well. It is a ref because changing it needs no
  // render.
  const isMoved = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another row may lie out of sight.
  useEffect(() => {
    list.current?.querySelector('[data-active]')?.scrollIntoView({ block: 'nearest' });
  }, [current]);
  const shown = rows[current];
  const previewed = shown?.kind === 'font' ? shown.font : null;
  useEffect(() => {
    if (!isMoved.current || !previewed) return;
    const timer = setTimeout(() => onPreview(previewed), PREVIEW_DELAY_MS);
    // Another row, or closing the panel, cancels a preview that is still waiting. Without this it
    // could reach the page after null had taken the preview back.
    return () => clearTimeout(timer);
  }, [previewed, onPreview]);

  const choose = (index: number) => {
    isMoved.current = true;
    setActive(index);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const { key } = event;
    // While an input method composes a character, Enter and the arrows belong to it.
    if (event.nativeEvent.isComposing) return;
    // With text in the search, Home and End move the caret there instead of the row.
    if (MOVES.includes(key) && !(query && /^(Home|End)$/.test(key))) {
      event.preventDefault();
      // Starts from current, not active, since active is -1 right after typing.
      choose(moveActive(rows, current, key));
    } else if (key === 'Enter') {
      event.preventDefault();
      // When nothing matches, Enter does nothing and the panel stays open.
      if (previewed) onPick(previewed);
    } else if (key === 'Escape') {
      event.preventDefault();
      // Keeps Escape from also reaching handlers further out.
      event.stopPropagation();
      onClose();
    } else if (key === 'Tab') onClose();
  };
  return (
    <BarPopover anchor={anchor} label={t('fontPicker.title')} onClose={onClose} className="fp-panel" byKey>
      <div data-fp-panel="" style={{ display: 'contents' }} onKeyDown={onKeyDown}>
        <input
          className="ds-field fp-search"
          type="search"
          value={query}
          placeholder={t('fontPicker.search')}
          aria-label={t('fontPicker.search')}
          role="combobox"
          aria-expanded
          aria-controls={id}
          aria-activedescendant={`${id}-${current}`}
          data-testid="font-search"
          onChange={(event) => {
            setQuery(event.target.value);
            // The old index means nothing in the newly filtered rows, so the highlight is looked
            // up again.
            setActive(-1);
          }}
        />
        <div ref={list} id={id} className="fp-list" role="listbox" aria-label={t('fontPicker.title')}>
          {rows.map((row, index) =>
            row.kind === 'label' ? (
              <div key={row.key} className="fp-label" role="presentation">
                {t(row.labelKey)}
              </div>
            ) : (
              <FontRow
                key={row.key}
                row={row}
                id={`${id}-${index}`}
                order={Math.min(index, 14)}
                isActive={index === current}
                isChosen={row.font.value === value}
                sample={sampleFor(text, t('fontPicker.sample'))}
                onOver={() => index !== current && choose(index)}
                onPick={() => onPick(row.font)}
              />
            ),
          )}
          {rows.length === 0 && <div className="fp-label">{t('fontPicker.none')}</div>}
        </div>
      </div>
    </BarPopover>
  );
}

interface FontRowProps {
  row: Extract<PickerRow, { kind: 'font' }>;
  id: string;
  /**
   * Goes into the style as --fp-i. It is capped at 14, so later rows all share that value.
   */
  order: number;
  isActive: boolean;
  isChosen: boolean;
  sample: string;
  onOver(): void;
  onPick(): void;
}

function FontRow({ row, id, order, isActive, isChosen, sample, onOver, onPick }: FontRowProps): ReactNode {
  const { t } = useTranslation();
  const { value, label, stack } = row.font;
  const face = resolveFace(stack, undefined, label);
  // A font may stand among the recent ones and in its group too, so the test id of the recent row
  // gets a prefix.
  const isRecent = row.section === 'recent';
  // The page's own font has an empty stack and sets no family, so the row inherits one.
  const style = { fontFamily: stack || undefined };
  return (
    <div
      id={id}
      className="fp-row"
      role="option"
      tabIndex={-1}
      aria-selected={isChosen}
      data-active={isActive || undefined}
      data-recent={isRecent || undefined}
      data-missing={!face.installed || undefined}
      data-testid={`font-option-${isRecent ? 'recent-' : ''}${value || 'default'}`}
      style={{ '--fp-i': order } as React.CSSProperties}
      title={
        face.installed
          ? undefined
          : t('fontPicker.missingTitle', { face: face.shownAs ?? t('fontPicker.aFallback') })
      }
      onMouseMove={onOver}
      onClick={onPick}
    >
      <Check className="fp-check" strokeWidth={2.4} aria-hidden="true" />
      <span className="fp-name" style={style}>
        {value ? label : t('fontPicker.ofPage')}
      </span>
      <span className="fp-tag">{tagOf()}</span>
      <span className="fp-sample" style={style} dir="auto">
        {sample}
      </span>
    </div>
  );

  // The page's own font comes first, whatever resolveFace says of its empty stack. An installed
  // font needs no tag, and a missing one names the face shown instead, if that is known.
  function tagOf(): string {
    if (!value) return t('fontPicker.pageFont');
    if (face.installed) return '';
    return face.shownAs ? t('fontPicker.shownAs', { face: face.shownAs }) : t('fontPicker.missing');
  }
}

/** On one's own computer, a font that isn't there is no choice. Elsewhere, others may have it. */
function groupsToShow(current: string): FontGroup[] {
  // The copy turns the readonly list into the plain array that is returned.
  if (!isLocalContext()) return [...FONT_GROUPS];
  // The current font stays even if it isn't installed, so its row can still be found and checked.
  // A group may be left without fonts here.
  return FONT_GROUPS.map((group) => ({
    ...group,
    fonts: group.fonts.filter(
      ({ value, stack, label }) => value === current || resolveFace(stack, undefined, label).installed,
    ),
  }));
}
