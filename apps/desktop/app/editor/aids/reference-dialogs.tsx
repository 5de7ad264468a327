// The dialogs behind references in a document: naming a place, and telling the number or the page of something.
import { type ReactNode, useMemo, useState } from 'react';
import type { ReferenceChoice } from '#shared/documents/tool-commands.ts';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { ChipRow } from './chip-dialogs.tsx';
import { NameDialog } from './name-dialog.tsx';
import { type ReferencePlace, referencePlaces } from './reference-places.ts';
import './document-dialogs.css';

/**
 * Neither dialog closes itself on a pick; the caller does that from onPick.
 */
interface DialogProps {
  t: Translate;
  onClose(): void;
}

/**
 * Counted in the field itself, before outer blanks are taken off the name.
 */
const MOST_LETTERS = 80;

/**
 * Adds only words and the limit; NameDialog does the trimming and refuses an empty name, so onPick
 * gets a name with something in it.
 */
export function BookmarkDialog({
  t,
  onClose,
  onPick,
}: DialogProps & { onPick(name: string): void }): ReactNode {
  return (
    <NameDialog
      title={t('references.bookmarkTitle')}
      subtitle={t('references.bookmarkLede')}
      label={t('references.bookmarkName')}
      take={t('references.insert')}
      longest={MOST_LETTERS}
      testId="bookmark-dialog"
      onClose={onClose}
      onPick={onPick}
    />
  );
}

/** Only figures and tables have a number; anything has a page, where the document has pages. */
export function ReferenceDialog(
  props: DialogProps & { text: string; isPaged: boolean; onPick(choice: ReferenceChoice): void },
): ReactNode {
  const { t, text, isPaged, onClose, onPick } = props;
  // Finding the places means parsing the whole page, so it is done again only for a new text, not
  // when the kind is switched.
  const places = useMemo(() => referencePlaces(text), [text]);
  // Without pages the switch isn't shown, so the kind stays 'number-of' and only figures and
  // tables are listed.
  const [kind, setKind] = useState<ReferenceChoice['kind']>('number-of');
  // Headings and bookmarks carry the number 0 and drop out here; figures and tables count from 1
  // and stay.
  const shown = kind === 'number-of' ? places.filter(({ number }) => number) : places;
  // There is no button to confirm: a click on a row picks at once, with the kind that is chosen at
  // that moment.
  return (
    <QuietDialog
      title={t('references.title')}
      subtitle={t('references.lede')}
      onClose={onClose}
      testId="reference-dialog"
    >
      {isPaged && (
        <Segments<ReferenceChoice['kind']>
          name={t('references.tells')}
          options={(['number-of', 'page-of'] as const).map((id) => ({ id, label: t(`references.${id}`) }))}
          chosen={kind}
          onChoose={setKind}
        />
      )}
      {shown.length ? (
        <ul className="dd-rows">
          {shown.map((place) => (
            <ChipRow key={place.id} {...wordsOf(place, t)} onClick={() => onPick({ kind, id: place.id })} />
          ))}
        </ul>
      ) : (
        <p className="dd-none">{t('references.none')}</p>
      )}
    </QuietDialog>
  );
}

/**
 * A caption may have no words, so a figure or table is named by its kind and number, with its
 * words as the hint: the second figure gets its label from 'references.figure' with 2. Headings
 * and bookmarks are named by their own words.
 */
function wordsOf({ kind, text, number }: ReferencePlace, t: Translate): { label: string; hint?: string } {
  return kind === 'figure' || kind === 'table'
    ? { label: t(`references.${kind}`, { number }), hint: text }
    : { label: text };
}
