// The pages that the gallery begins with, in their order, and those that could be among them.
import { ArrowDown, ArrowUp, X } from 'lucide-react';
import { type MouseEvent, type ReactNode, useRef, useState } from 'react';
import type { CuratedPage, GalleryCandidate } from '#shared/service/admin/gallery.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { errText } from '../../core/service/network-error.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Panel } from '../kit/pieces.tsx';
import { api } from './gallery-api.ts';
import { PageNames, PageThumb } from './page-card.tsx';
import { looksLikePageRef } from './page-order.ts';
import { useCurated } from './use-curated.ts';

/**
 * Owns the picked list and hands the candidates below a button for each page, so that both halves
 * judge by the same data whether a page is picked and whether there is room.
 */
export function CuratedPanel(): ReactNode {
  const { data, failure, load, add, remove, move } = useCurated();
  const [adding, setAdding] = useState<string | null>(null);
  // Curated pages carry the id as pageId and candidates as publicId; the two are compared as one
  // id. Before the data is there the set is empty.
  const picked = new Set(data?.items.map(({ pageId }) => pageId));
  const isFull = data !== null && data.items.length >= data.most;

  // The page that the current run of presses began with. It is a ref because it has to outlive the
  // render that reorders the rows, and changing it needs no render of its own.
  const moving = useRef<string | null>(null);
  /** The next one is under the pointer then: whoever presses on means the page that they have begun with. */
  const step = ({ pageId }: CuratedPage, by: -1 | 1, { detail: presses }: MouseEvent): void => {
    // The browser counts quick presses in detail: 1 for the first, 2 for the second, 0 from the
    // keyboard. Only 0 and 1 choose a new page. With a, b, c, a double press on "Move a down"
    // gives b, a, c, and the second press lands on b's button but still moves a, giving b, c, a.
    if (presses <= 1) moving.current = pageId;
    // The place is looked up anew at each press, since the last move has changed it. A page that
    // has left the list gives -1, and nothing is moved.
    const at = data?.items.findIndex((page) => page.pageId === moving.current) ?? -1;
    if (at >= 0) void move(at, by);
  };
  async function takeOff({ pageId, title }: CuratedPage): Promise<void> {
    const question = { title: 'Take it off the list?', confirmLabel: 'Take off', danger: true };
    const body = `The gallery no longer begins with “${title}”. Visitors still find it further down.`;
    if (!(await showConfirmOverlay(body, question))) return;
    // Taken after the question is answered and before the removal, because the pressed button
    // disappears together with its row.
    const returnKeyboard = keepKeyboard();
    await remove(pageId);
    returnKeyboard();
  }
  async function pick({ publicId }: GalleryCandidate): Promise<void> {
    // The buttons are only aria-disabled, which doesn't stop a click, so the same three conditions
    // have to be checked here.
    if (picked.has(publicId) || isFull || adding === publicId) return;
    setAdding(publicId);
    await add(publicId);
    setAdding(null);
  }
  return (
    <>
      <Unread failure={failure} again={load} />
      {!data && !failure && <Skeleton h={320} r={10} />}
      {data && (
        <Panel
          title="The gallery begins with"
          subtitle={`${data.items.length} of ${data.most} pages, in this order`}
          pad={false}
        >
          {data.items.length === 0 && (
            <EmptyNote title="No page is picked.">The gallery begins with the newest ones.</EmptyNote>
          )}
          <ol className="sgl-order">
            {data.items.map((page) => (
              <li key={page.pageId}>
                <PageThumb page={page} />
                <PageNames page={page} />
                <div className="sgl-buttons">
                  <IconButton label={`Move ${page.title} up`} onClick={(press) => step(page, -1, press)}>
                    <ArrowUp size={16} aria-hidden="true" />
                  </IconButton>
                  <IconButton label={`Move ${page.title} down`} onClick={(press) => step(page, 1, press)}>
                    <ArrowDown size={16} aria-hidden="true" />
                  </IconButton>
                  <IconButton label={`Take ${page.title} off`} onClick={() => void takeOff(page)}>
                    <X size={16} aria-hidden="true" />
                  </IconButton>
                </div>
              </li>
            ))}
          </ol>
        </Panel>
      )}
      {data && (
        <Candidates>
          {(page) => {
            // Looked up at each render, so a button turns from "Add" to "Picked" as soon as the
            // list holds the page, and back when it is taken off.
            const isPicked = picked.has(page.publicId);
            return (
              <Button
                look="outline"
                aria-label={`${isPicked ? 'Picked' : 'Add'}: ${page.title}`}
                // The keyboard stays where it is: the next page to add is close by.
                aria-disabled={isPicked || isFull || adding === page.publicId}
                onClick={() => void pick(page)}
              >
                {isPicked ? 'Picked' : 'Add'}
              </Button>
            );
          }}
        </Candidates>
      )}
    </>
  );
}

/**
 * Searches by itself and leaves the button of each page to the caller through children, so typing
 * doesn't render the curated list again.
 */
function Candidates({ children }: { children(page: GalleryCandidate): ReactNode }): ReactNode {
  const [typed, setTyped] = useState('');
  // Spaces at the ends change neither the request nor its key. An empty field still asks, with an
  // empty q.
  const text = typed.trim();
  // Serves as both the key of the answer and the path of the request, so the two can't disagree.
  // "cats" becomes q=cats, while an id such as c123456789abcdefghijk goes out as page=. The
  // encoding keeps an & or # in the text from cutting the query short.
  const asked = `/candidates?${looksLikePageRef(text) ? 'page' : 'q'}=${encodeURIComponent(text)}`;
  const found = useAnswer(
    'gallery candidates',
    asked,
    (signal) => api<{ items: GalleryCandidate[] }>(asked, { signal }),
    (failure) => `The pages can’t be read: ${errText(failure, 'No answer')}`,
    { keepsLast: true },
  );
  return (
    <Panel title="Pages to add">
      <input
        className="ds-field"
        type="search"
        aria-label="Search pages"
        placeholder="Words, or the address of a page"
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <Unread failure={found.failure} again={found.again} />
      {!found.answer && !found.failure && <Skeleton h={200} r={10} />}
      {found.answer?.items.length === 0 && <EmptyNote title="The gallery has no such page." />}
      <ul className="sgl-cards" aria-busy={found.isBusy}>
        {found.answer?.items.map((page) => (
          <li key={page.publicId}>
            <PageThumb page={page} />
            <PageNames page={page} />
            {children(page)}
          </li>
        ))}
      </ul>
    </Panel>
  );
}
