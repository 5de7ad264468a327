// The fields and buttons around what can be chosen for a page.
import { Globe, Search, Upload } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import type { SuggestedTerms } from '#shared/service/media-gallery.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { GalleryMedia } from './media-item.ts';
import type { useLibrary } from './use-library.ts';

/** What the person has marked goes, or nothing does. */
export function DeletingFoot(props: {
  marked: ReadonlySet<string>;
  /**
   * The marks live in the library. There null means that nobody is marking, and an empty set that
   * marking has begun with nothing marked yet, which is why cancelling sets null.
   */
  library: Pick<ReturnType<typeof useLibrary>, 'setMarked' | 'isDeleting'>;
  onDelete(): void;
}): ReactNode {
  const { marked, library, onDelete } = props;
  const { t } = useTranslation();
  return (
    <>
      <Button onClick={() => library.setMarked(null)}>{t('common.cancel')}</Button>
      <Button
        look="danger"
        testId="media-delete-go"
        busy={library.isDeleting}
        disabled={marked.size === 0}
        onClick={onDelete}
      >
        {t('mediaGallery.deleteGo', { count: marked.size })}
      </Button>
    </>
  );
}

/** What people are told who can't see the picture. */
export function AltField(props: { value: string; onChange(text: string): void; onDone(): void }): ReactNode {
  const { value, onChange, onDone } = props;
  const { t } = useTranslation();
  return (
    <input
      className={`${quietInputClass} mg-alt`}
      dir="auto"
      autoComplete="off"
      data-testid="media-alt"
      value={value}
      aria-label={t('mediaGallery.alt')}
      placeholder={t('mediaGallery.alt')}
      onChange={({ target }) => onChange(target.value)}
      onKeyDown={(event) => {
        // An Enter that confirms a word in an input method, as in Japanese, belongs to the typing
        // and must not put the picture into the page.
        if (event.key === 'Enter' && !event.nativeEvent.isComposing) onDone();
      }}
    />
  );
}

/** Without the web there is nothing to search: it takes an address. */
export function SearchField(props: {
  hasWeb: boolean;
  mediaType: GalleryMedia;
  query: string;
  /**
   * `immediate` is set by Enter and means that the person has confirmed the text; plain typing
   * leaves it out.
   */
  onType(text: string, immediate?: boolean): void;
}): ReactNode {
  const { hasWeb, mediaType, query, onType } = props;
  const { t } = useTranslation();
  // Serves as both label and placeholder, and changes with what the field takes: words to search
  // for, or an address.
  const label = t(hasWeb ? `mediaGallery.search.${mediaType}` : `mediaGallery.address.${mediaType}`);
  return (
    <label className="mg-search">
      {hasWeb ? <Search size={16} aria-hidden="true" /> : <Globe size={16} aria-hidden="true" />}
      <input
        type="search"
        dir="auto"
        autoComplete="off"
        data-autofocus={hasWeb || undefined}
        data-testid="media-search"
        value={query}
        aria-label={label}
        placeholder={label}
        onChange={({ target }) => onType(target.value)}
        onKeyDown={(event) => {
          // Keys other than Enter keep what they do in the browser, and so does an Enter that ends
          // a composition.
          if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
          event.preventDefault();
          // Passes on the text as the parent holds it, which `onChange` has kept up to date, now
          // as confirmed.
          onType(query, true);
        }}
      />
    </label>
  );
}

/**
 * The button stands in for a hidden file input, whose own look can't be styled like the other
 * buttons. One file is handed on for each choice.
 */
export function UploadButton(props: {
  mediaType: GalleryMedia;
  isBusy: boolean;
  onPick(file: File): void;
}): ReactNode {
  const { mediaType, isBusy, onPick } = props;
  const { t } = useTranslation();
  const file = useRef<HTMLInputElement>(null);
  // The input is rendered together with the button, so the ref is filled by the time anybody can
  // click.
  return (
    <>
      <Button look="outline" testId="media-upload" busy={isBusy} onClick={() => file.current!.click()}>
        {!isBusy && <Upload size={16} aria-hidden="true" />}
        {t(isBusy ? 'mediaGallery.uploading' : 'mediaGallery.upload')}
      </Button>
      <input
        ref={file}
        type="file"
        hidden
        accept={`${mediaType}/*`}
        onChange={({ target }) => {
          // Taken out before the field is emptied, since that empties its list of files too.
          // Undefined when nothing was picked.
          const [picked] = target.files ?? [];
          // Without this, picking the same file again, say after a failed upload, would change
          // nothing in the field and fire no event.
          target.value = '';
          if (picked) onPick(picked);
        }}
      />
    </>
  );
}

export function Terms(props: { terms: SuggestedTerms; query: string; onPick(term: string): void }): ReactNode {
  const { terms, query, onPick } = props;
  // Puts the primary term first and drops repeats, empty terms and the one already in the field.
  // With the primary 'boat', the suggestions 'boat', 'ship' and '' and the query 'ship', only
  // 'boat' is left. If none is left, nothing is drawn at all.
  const all = [...new Set([terms.primary, ...terms.suggestions])].filter((term) => term && term !== query);
  return (
    all.length > 0 && (
      <div className="mg-terms">
        {all.map((term) => (
          <Chip key={term} small onClick={() => onPick(term)}>
            {term}
          </Chip>
        ))}
      </div>
    )
  );
}

/** The shape of what comes, or why there is nothing. */
export function Nothing({ isBusy, words }: { isBusy: boolean; words: string }): ReactNode {
  const { t } = useTranslation();
  // `words` is a translation key, not the text itself, and while busy it isn't shown.
  if (!isBusy) return <p className="mg-nothing">{t(words)}</p>;
  return (
    <div className="mg-grid" aria-busy="true">
      {['a', 'b', 'c', 'd'].map((place) => (
        <span key={place} className="mg-still" data-state="pending" />
      ))}
    </div>
  );
}
