// The headings of the tab that is shown, with the one being read and how much of the tab lies before it.
import { Check, Link2 } from 'lucide-react';
import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { useMarkPlace } from './moving-mark.ts';
import { useSectionLink } from './section-link.ts';
import type { HeadingEntry } from './tab-outline.ts';

interface OutlineProps {
  headings: readonly HeadingEntry[];
  /** The id of the heading being read. */
  reading: string;
  label: string;
  onChoose(heading: HeadingEntry): void;
}

/**
 * The hooks come before the return for an empty outline, as React needs them to run in the same
 * order on each render.
 */
export function TabOutline({ headings, reading, label, onChoose }: OutlineProps): ReactNode {
  const { t } = useTranslation();
  const list = useRef<HTMLUListElement>(null);
  const [copied, copyLink] = useSectionLink(t);
  const isNew = useNewHeadings(headings);
  // The place of the mark is found by this selector, so the button of the heading being read has
  // to keep its aria-current.
  const mark = useMarkPlace(list, '[aria-current]');
  // The highest heading in use stands at the margin: levels 2, 3 and 6 give the depths 0, 1 and,
  // held at the limit, 3. An empty list gives Infinity here, which the return below keeps out of
  // the page.
  const top = Math.min(...headings.map(({ level }) => level));
  // Without the check for an empty id, a heading that has none would count as read while reading
  // is empty.
  const at = headings.findIndex(({ id }) => id !== '' && id === reading);
  // The heading being read counts as well: at the second of three this is 2/3. It is 0 where none
  // is found.
  const read = at < 0 ? 0 : (at + 1) / headings.length;
  if (!headings.length) return <p className="tr-empty">{t('doc.outlineEmpty')}</p>;
  return (
    <ul ref={list} className="tr-outline" aria-label={label} style={{ '--tr-read': read } as CSSProperties}>
      {headings.map((heading, index) => (
        <li
          key={heading.id || `at-${index}`}
          className="tr-heading"
          data-new={isNew(heading) || undefined}
          style={{ '--tr-depth': Math.min(heading.level - top, 3) } as CSSProperties}
        >
          <button
            type="button"
            className="tr-heading-name"
            aria-current={index === at ? 'location' : undefined}
            title={heading.text}
            onClick={() => onChoose(heading)}
          >
            {heading.text}
          </button>
          {heading.id && (
            <button
              type="button"
              className="tr-small"
              aria-label={`${copied === heading.id ? t('doc.linkCopied') : t('doc.copyLink')}: ${heading.text}`}
              title={copied === heading.id ? t('doc.linkCopied') : t('doc.copyLink')}
              data-copied={copied === heading.id || undefined}
              onClick={() => void copyLink(heading.id)}
            >
              {copied === heading.id ? <Check size={14} /> : <Link2 size={14} />}
            </button>
          )}
        </li>
      ))}
      {mark && <li className="tr-reading" aria-hidden="true" style={mark} />}
    </ul>
  );
}

/** Which headings have come since the outline was first shown. */
function useNewHeadings(headings: readonly HeadingEntry[]): (heading: HeadingEntry) => boolean {
  // Null until the first effect has run, so nothing is new in the first render.
  const known = useRef<Set<string> | null>(null);
  const before = known.current;
  // Filled once and not added to later, so a heading that came afterwards stays new as long as the
  // outline is mounted.
  useEffect(() => {
    known.current ??= new Set(headings.map(({ id }) => id));
  }, [headings]);
  // A heading without an id cannot be told from others like it, and is not called new.
  return ({ id }) => id !== '' && before !== null && !before.has(id);
}
