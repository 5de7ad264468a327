// The styles of a paragraph, each shown as it will look.
import type { CSSProperties, ReactNode } from 'react';
import type { Translate } from '../../core/words/translate.ts';
import { BarMenu } from '../bar/bar-menu.tsx';
import { keepInPage } from '../bar/press.ts';

/**
 * The menu shows these in this order. The same strings go to onPick, and block must equal one of
 * them exactly for its row to be marked.
 */
const VALUES = ['p', 'title', 'subtitle', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'blockquote', 'pre'];
/**
 * Read at level - 1, so it needs one entry for each of the six levels. Levels 4 to 6 share 14, and
 * only the italics of level 6 set it apart.
 */
const HEADING_SIZES = [20, 17, 15, 14, 14, 14];

export function StyleMenu(props: { t: Translate; block?: string; onPick(value: string): void }): ReactNode {
  const { t, block, onPick } = props;
  return (
    <BarMenu>
      {VALUES.map((value) => {
        const { key, level } = styleLabel(value);
        return (
          <button
            key={value}
            type="button"
            role="menuitemradio"
            aria-checked={value === block}
            data-on={value === block || undefined}
            data-testid={`docbar-style-${value}`}
            onMouseDown={keepInPage}
            onClick={() => onPick(value)}
          >
            <span style={lookOf(value)}>{t(key, level ? { level } : undefined)}</span>
          </button>
        );
      })}
    </BarMenu>
  );
}

/**
 * Undefined counts as a paragraph, and case is ignored: 'H2' gives the heading key with level 2,
 * and 'div' gives docbar.normal.
 */
export function styleLabel(value: string | undefined): { key: string; level?: number } {
  const name = (value ?? 'p').toLowerCase();
  // Without a match exec gives null, and the empty array then leaves level undefined.
  const [, level] = /^h([1-6])$/.exec(name) ?? [];
  if (level) return { key: 'docbar.heading', level: Number(level) };
  const keys: Record<string, string> = {
    title: 'docbar.title',
    subtitle: 'docbar.subtitle',
    blockquote: 'blockType.quote',
    pre: 'blockType.code',
  };
  // The check for own keys keeps a name such as 'constructor' from finding what every object
  // inherits.
  return { key: (Object.hasOwn(keys, name) && keys[name]) || 'docbar.normal' };
}

function lookOf(value: string): CSSProperties {
  const { level } = styleLabel(value);
  if (level) {
    // Levels 1 and 2 set no colour and take that of the button.
    const color = level === 3 ? 'var(--ds-ink-2)' : level > 3 ? 'var(--ds-ink-3)' : undefined;
    return { fontSize: HEADING_SIZES[level - 1], color, fontStyle: level === 6 ? 'italic' : undefined };
  }
  switch (value) {
    case 'blockquote':
      return { fontSize: 14, fontStyle: 'italic', color: 'var(--ds-ink-2)' };
    case 'pre':
      return { fontSize: 13, fontFamily: 'ui-monospace, Menlo, monospace' };
    case 'title':
      return { fontSize: 24 };
    case 'subtitle':
      return { fontSize: 16, color: 'var(--ds-ink-3)' };
    default:
      return { fontSize: 14 };
  }
}
