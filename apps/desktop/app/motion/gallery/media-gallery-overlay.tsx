// The one place from which a picture, film or sound is chosen for a page: out of the workspace, from this computer, from the web,
// or newly drawn.
import { Trash2 } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import type { SuggestedTerms } from '#shared/service/media-gallery.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { rowCallId } from '../../generation/elements/menu-rows.ts';
import { drawPicture } from './draw.ts';
import { DrawDoor, DrawStep } from './draw-step.tsx';
import { AltField, DeletingFoot, Nothing, SearchField, Terms, UploadButton } from './gallery-pieces.tsx';
import { type GalleryMedia, isMade, type MediaItem } from './media-item.ts';
import { fetchWebPicture, listUploadedMedia, searchMedia, suggestMediaTerms } from './media-routes.ts';
import { isWebAddress, mediaSearch } from './media-search.ts';
import { mediaUpload } from './media-upload.ts';
import { MediaTiles } from './tiles.tsx';
import { useLibrary } from './use-library.ts';
import { usePreview } from './use-preview.ts';
import './gallery.css';

export interface MediaGalleryProps {
  workspaceSlug: string;
  mediaType: GalleryMedia;
  locale: string;
  /** Something that is there gets another source. */
  isReplacing: boolean;
  /** What people are told who can't see the picture that is there. */
  alt?: string;
  /** The folder for uploads; the workspace's top when there is none. */
  uploadDestPrefix?: string;
  /** What the page and the selected element say: terms to search for are found in it. */
  pageText: string;
  elementText: string;
  hasExplainers: boolean;
  /** Pictures can be drawn here. */
  canDraw: boolean;
  /** Without an item, only the description of what is there changes. `alt` is what the person has written. */
  onInsert(item: MediaItem | null, alt?: string): void;
  onChanged(): void;
  onClose(): void;
}

/**
 * The lists to choose from. Drawing is a step of its own and no tab, but keeps its choice beside
 * theirs under 'draw'.
 */
type Tab = 'uploads' | 'yours' | 'web';

const WIDTH = 860;
const NO_TERMS: SuggestedTerms = { primary: '', suggestions: [] };

/**
 * Joins four sources into one choice. The library holds what the workspace has, `search` and
 * `upload` keep their state in stores, and the draw step hands its picture back. Whatever way an
 * item came, it is put into `chosen` or taken straight from its tile, and it leaves through
 * `doInsert`, which also closes the dialog.
 */
export function MediaGalleryOverlay(props: MediaGalleryProps): ReactNode {
  const { workspaceSlug, mediaType, locale, uploadDestPrefix, pageText, elementText, onInsert, onClose } =
    props;
  const { t } = useTranslation();
  // On this computer's own workspace nobody searches the web: the web tab and the suggested terms
  // fall away, and the search field takes an address.
  const hasWeb = !isLocalContext();
  const library = useLibrary(props);
  const preview = usePreview();
  const [tab, setTab] = useState<Tab>('uploads');
  const [isDrawStep, setDrawStep] = useState(false);
  // One choice for each place, so going to another tab and back keeps it. The one of the place now
  // open is what gets inserted.
  const [chosen, setChosen] = useState<Partial<Record<Tab | 'draw', MediaItem | null>>>({});
  const [query, setQuery] = useState('');
  // Undefined until the person types. That keeps an untouched description apart from one that was
  // emptied on purpose.
  const [alt, setAlt] = useState<string>();
  const [terms, setTerms] = useState(NO_TERMS);
  const choose = (place: Tab | 'draw', item: MediaItem | null) =>
    setChosen((now) => ({ ...now, [place]: item }));
  // `upload` is built once and lives over many renders, while `library.add` may be another
  // function at each. The ref lets the old upload call the newest one without being built again.
  const add = useRef(library.add);
  add.current = library.add;

  // Both hold state and running work, so they must outlive a render; they are built anew when the
  // kind, folder, workspace or language changes. `upload` comes first because `search` hands it
  // addresses and clears its problem when a search begins.
  const { search, upload } = useMemo(() => {
    const upload = mediaUpload({
      mediaType,
      destination: uploadDestPrefix || workspaceSlug,
      fetchPicture: (link) => fetchWebPicture(workspaceSlug, link),
      onUploaded(item) {
        add.current(item);
        // What has just been uploaded is chosen and its tab opened, so it can be inserted with one
        // more click.
        setChosen((now) => ({ ...now, uploads: item }));
        setTab('uploads');
      },
      // The address has done its work; left in the field it would stand there as a query.
      onImported: () => setQuery(''),
    });
    const search = mediaSearch({
      mediaType,
      search: (term) => searchMedia(workspaceSlug, term, mediaType, locale),
      importFromUrl: (link) => void upload.importFromUrl(link),
      onBegin: upload.forgetProblem,
    });
    return { search, upload };
  }, [mediaType, uploadDestPrefix, workspaceSlug, locale]);
  // Ends a search when it is replaced and when the dialog closes.
  useEffect(() => search.end, [search]);
  const { results, outcome, isSearching } = useStore(search.state);
  const { isUploading, error, retry } = useStore(upload.state);

  useEffect(() => {
    if (!hasWeb) return;
    // An answer that comes after the dialog has closed, or after the page's text or kind has
    // changed, must not overwrite the terms.
    let isWanted = true;
    void suggestMediaTerms(workspaceSlug, pageText, elementText, mediaType, locale).then(
      (found) => isWanted && setTerms(found),
    );
    return () => {
      isWanted = false;
    };
  }, [hasWeb, workspaceSlug, pageText, elementText, mediaType, locale]);

  // Each text from the field and each suggested term comes through here. It always updates the
  // field, then opens the web tab, schedules a search or a fetch, or inserts an address directly,
  // depending on whether there is a web and on the kind of media.
  const type = (text: string, immediate = false) => {
    setQuery(text);
    // The address of a picture doesn't open the web tab, because it leads to an upload and not to
    // search results.
    if (hasWeb && text.trim() && !(mediaType === 'image' && isWebAddress(text.trim()))) setTab('web');
    const isAddress = isWebAddress(text.trim());
    // Without a web, just the address of a picture gets through to `search`, which imports it when
    // confirmed. Plain words lead to nothing there.
    if (hasWeb || (isAddress && mediaType === 'image')) search.scheduleSearch(text, immediate);
    // Nobody searches here, but a page can show what is there.
    else if (isAddress && immediate) doInsert({ type: mediaType, url: text.trim(), title: text.trim() });
  };
  const place = isDrawStep ? 'draw' : tab;
  const item = chosen[place] ?? null;
  // True when something is being replaced, nothing new is chosen and the description differs from
  // the one that is there. With 'A boat' there, typing 'A red boat' turns the button into Save;
  // typing it back to 'A boat' turns it off again.
  const describes = props.isReplacing && !item && alt !== undefined && alt !== props.alt;
  // Without an argument it takes the current choice. A tile or an address passes its own item,
  // since a choice set in the same moment would be seen only at the next render.
  const doInsert = (taken = item) => {
    // Enter in the description field also leads here, past the disabled button, so the same
    // condition is checked again.
    if (!taken && !describes) return;
    if (taken) trackFeature('media.insert', { variant: isDrawStep ? 'drawn' : wayOf(tab, taken) });
    // `taken` is null when just the description changes. An undefined `alt` tells the caller that
    // the person hasn't touched it.
    onInsert(taken, alt?.trim());
    onClose();
  };
  const doDelete = async () => {
    const gone = await library.doDeleteSelected();
    // A deleted item must not stay chosen, or Insert would put an address without a file into the
    // page. `gone` is asked by address and may be missing.
    if (chosen.uploads && gone?.has(chosen.uploads.url)) choose('uploads', null);
  };
  const draw = async (brief: string) => {
    // When the guard holds the call back, null tells the draw step to show no problem of its own.
    if (guardAiCall(rowCallId({ kind: 'image', source: 'generate' }))) return null;
    const folderPath = uploadDestPrefix || workspaceSlug;
    // Lists the pictures of the whole workspace; `drawPicture` picks out those in the right
    // folder.
    return drawPicture({ brief, folderPath, locale, list: () => listUploadedMedia(workspaceSlug, 'image') });
  };

  const { marked } = library;
  // Marking is offered when at least one item has both an id to delete it by and the permission.
  const canDelete = tab === 'uploads' && Boolean(library.items?.some((one) => one.id && one.canDelete));
  const tabs = [
    { id: 'uploads' as const, label: t('mediaGallery.tab.uploads') },
    ...(library.films.length > 0 ? [{ id: 'yours' as const, label: t('mediaGallery.tab.yours') }] : []),
    ...(hasWeb ? [{ id: 'web' as const, label: t('mediaGallery.tab.web') }] : []),
  ];
  // Null while the library has not been read, which is shown differently from an empty list.
  const shown = tab === 'web' ? results : tab === 'yours' ? library.films : library.items;
  const title = `mediaGallery.${props.isReplacing ? 'replace' : 'title'}.${mediaType}`;

  return (
    <QuietDialog
      title={t(title)}
      width={WIDTH}
      testId="media-gallery"
      onClose={onClose}
      footer={
        marked ? (
          <DeletingFoot marked={marked} library={library} onDelete={() => void doDelete()} />
        ) : (
          <>
            {mediaType === 'image' && (
              <AltField value={alt ?? props.alt ?? ''} onChange={setAlt} onDone={() => doInsert()} />
            )}
            <Button
              look="primary"
              testId="media-insert"
              disabled={!item && !describes}
              onClick={() => doInsert()}
            >
              {t(describes ? 'common.save' : props.isReplacing ? 'mediaGallery.use' : 'mediaGallery.insert')}
            </Button>
          </>
        )
      }
    >
      {isDrawStep ? (
        <DrawStep
          drawn={chosen.draw ?? null}
          draw={draw}
          onDrawn={(drawn) => {
            // Goes to the library as well as into the choice, so it isn't lost when the person
            // leaves the step without inserting it.
            library.add(drawn);
            choose('draw', drawn);
          }}
          onBack={() => setDrawStep(false)}
        />
      ) : (
        <div className="mg-body">
          <div className="mg-row">
            <SearchField hasWeb={hasWeb} mediaType={mediaType} query={query} onType={type} />
            <UploadButton
              mediaType={mediaType}
              isBusy={isUploading}
              onPick={(picked) => void upload.doUpload(picked)}
            />
          </div>
          {error && (
            <p className="mg-problem" role="alert">
              <span>{error}</span>
              {retry && <Button onClick={() => void upload.doUpload(retry)}>{t('mediaGallery.retry')}</Button>}
            </p>
          )}
          {hasWeb && tab === 'web' && <Terms terms={terms} query={query} onPick={(term) => type(term, true)} />}
          <div className="mg-row">
            {tabs.length > 1 && (
              <Segments
                name={t('mediaGallery.places')}
                options={tabs}
                chosen={tab}
                onChoose={(next) => {
                  // Marks belong to the uploads. Left on, the footer would go on offering to
                  // delete while another list is shown.
                  library.setMarked(null);
                  setTab(next);
                  // Somebody who opens the web tab with an empty field sees results for the first
                  // suggested term at once. A query already typed is left as it is.
                  if (next === 'web' && !query && terms.primary) type(terms.primary, true);
                }}
              />
            )}
            <span className="mg-gap" />
            {canDelete && !marked && (
              <Button testId="media-mark" onClick={() => library.setMarked(new Set())}>
                <Trash2 size={16} aria-hidden="true" />
                {t('mediaGallery.delete')}
              </Button>
            )}
          </div>
          {props.canDraw && mediaType === 'image' && tab === 'uploads' && !marked && (
            <DrawDoor onOpen={() => setDrawStep(true)} />
          )}
          {shown && shown.length > 0 ? (
            <MediaTiles
              key={tab}
              items={shown}
              chosen={item}
              marked={tab === 'uploads' ? marked : null}
              headings={tab === 'uploads' ? library.headings : undefined}
              preview={preview}
              onChoose={(one) => (marked ? library.mark(one) : choose(tab, one))}
              onTake={doInsert}
            />
          ) : tab === 'uploads' && !shown && library.isUnread ? (
            <Unread failure={t('mediaGallery.unread')} again={library.again} />
          ) : (
            <Nothing
              isBusy={tab === 'web' ? isSearching : shown === null}
              words={emptyWords(tab, mediaType, outcome)}
            />
          )}
        </div>
      )}
    </QuietDialog>
  );
}

/**
 * Gives a translation key. On the web the reason matters, and 'ok' without anything to show is
 * told as 'empty'.
 */
function emptyWords(tab: Tab, mediaType: GalleryMedia, outcome: string): string {
  if (tab !== 'web') return `mediaGallery.none.${mediaType}`;
  return `mediaGallery.outcome.${outcome === 'ok' ? 'empty' : outcome}`;
}

/**
 * The order matters: the film of an explainer is also marked as generated and would count as
 * 'made' if its path weren't looked at first.
 */
function wayOf(tab: Tab, item: MediaItem): string {
  if (item.explainerPath) return 'explainer';
  if (tab === 'yours' || (tab === 'uploads' && isMade(item))) return 'made';
  return tab === 'uploads' ? 'upload' : 'web';
}
