// A file at full size, over the teammate's screen: one that has arrived, or one of the person's own before it goes out. Its
// text can be searched.
import { Download, Search, X } from 'lucide-react';
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useDeferredValue,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../../core/kit/dialogs/dialog-a11y.ts';
import { holdQuietModal } from '../../../core/kit/dialogs/quiet-modal.ts';
import '../../../core/kit/dialogs/dialogs.css';
import { flightTransform } from '../../../core/kit/movement/entrance.ts';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { isTextEntry } from '../../../core/phone/typing.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { OnScreen } from '../../on-screen.tsx';
import type { PreviewEntry } from '../previews/draw-preview.ts';
import { FindBar } from './find-bar.tsx';
import { findKey } from './find-keys.ts';
import './peek.css';
import { PeekPdf } from './peek-pdf.tsx';
import { PeekText } from './peek-text.tsx';
import { PeekWaits } from './peek-waits.tsx';
import { readText } from './read-text.ts';
import type { FindReport, FindSteps } from './use-find.ts';
import { usePages } from './use-pages.ts';

export interface ReceivedPeekProps {
  file: ReceivedFile;
  /** Its face. Of the kind "os" there is nothing to show here: the computer's own viewer opens such a file. */
  entry: PreviewEntry;
  /** Who has sent it, in words. */
  from?: string | null;
  /** What was pressed to open it: it grows from there. */
  origin?: Element | null;
  /** One of the person's own files. */
  own?: boolean;
  /** For what it was found: a search in the file begins with these words. */
  ask?: { text: string } | null;
  /**
   * The peek keeps no open state of its own. The close button, a press on the veil and Escape all
   * end here, and it stays until whoever renders it takes it away.
   */
  onClose(): void;
  /** Where saving is offered. */
  onSave?(): void;
}

/**
 * Peek is a component of its own so that its hooks and refs start inside OnScreen, when that
 * renders its children.
 */
export function ReceivedPeek(props: ReceivedPeekProps): ReactNode {
  return (
    <OnScreen>
      <Peek {...props} />
    </OnScreen>
  );
}

/**
 * The kind of the entry chooses the viewer. A search runs in a circle: the typed words go down to
 * the viewer as a query, the viewer hands its count up through the report, and it fills the
 * controller, through which keys and the find bar step from hit to hit.
 */
function Peek({ file, entry, from, origin, own, ask, onClose, onSave }: ReceivedPeekProps): ReactNode {
  const { t } = useTranslation();
  const sheet = useRef<HTMLDivElement>(null);
  const stage = useRef<HTMLElement>(null);
  const titleId = useId();
  const [report, setReport] = useState<FindReport | null>(null);
  const controller = useRef<FindSteps>(null);
  // The words of the ask are taken at the first render only and wait in the closed field. Another
  // ask for a peek that is already there changes nothing.
  const find = useFindField(ask?.text ?? '', stage);
  // With one page, keyed answers null, so in other kinds of file the arrows, Home and End keep
  // what they do by themselves, such as scrolling.
  const count = entry.kind === 'pdf' ? entry.pages : 1;
  const pages = usePages(count);
  const canFind = entry.kind !== 'image';
  const onEscape = useRef(onClose);
  // Set anew at each render, so that the handler given to the dialog once still meets the current
  // field and onClose. Escape in the find field closes the field alone; anywhere else it closes
  // the peek.
  onEscape.current = () => (find.field.current?.matches(':focus') ? find.close() : onClose());
  useEffect(holdQuietModal, []);
  useDialogA11y(sheet, { onClose: () => onEscape.current(), initialFocusRef: stage });
  useGrowth(sheet, origin);

  const onKeyDown = (event: KeyboardEvent<HTMLElement>): void => {
    const inField = event.target === find.field.current;
    const mac = isAppleSystem(navigator);
    const does = findKey(event, { mac, elsewhere: !canFind, open: find.isOpen, inField });
    // Page keys come second and not from a text entry, where arrows, Home and End must move the
    // caret. On page 3 of 5 PageDown gives 4. On page 5 it gives 5 again: turnTo ignores that, but
    // the key still counts as used and doesn't scroll.
    const next = does || isTextEntry(event.target as Element) ? null : pages.keyed(event);
    if (!does && !next) return;
    event.preventDefault();
    if (next) pages.turnTo(next);
    else if (does === 'open') find.open();
    else if (does === 'close') find.close();
    else controller.current?.step(does === 'prev' ? -1 : 1);
  };

  // In a long text a search takes longer than a letter may.
  const query = useDeferredValue(find.isOpen ? find.query : '');
  // While the field is closed the query is empty, which useFind takes as no search, though the
  // typed words are kept for the next opening.
  const finding = { query, controller, report: setReport };
  const sentBy = own ? t('teammate.peek.own') : from;
  return (
    <div
      className="qd-veil"
      {...KEPT_HERE}
      onMouseDown={(event) => {
        event.stopPropagation();
        // Only a press on the veil itself closes, not one that rises from the sheet. The second
        // press of a double click has a detail of 2 and is passed over, so a double click on what
        // opens the peek doesn't close it again.
        if (event.target === event.currentTarget && event.detail < 2) onClose();
      }}
    >
      <div
        ref={sheet}
        className="qd-sheet rp-peek"
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        data-testid="teammate-peek"
        onKeyDown={onKeyDown}
      >
        <div className="qd-head">
          <h2 className="qd-title" id={titleId}>
            <bdi>{file.name}</bdi>
            {sentBy && <small>{sentBy}</small>}
          </h2>
          {canFind && (
            <IconButton label={t('teammate.peek.find')} aria-expanded={find.isOpen} onClick={find.open}>
              <Search size={18} />
            </IconButton>
          )}
          {onSave && (
            <Button look="outline" onClick={onSave}>
              <Download size={16} aria-hidden="true" />
              {t('common.save')}
            </Button>
          )}
          <IconButton label={t('common.close')} onClick={onClose}>
            <X size={18} />
          </IconButton>
        </div>
        <div className="rp-body">
          {find.isOpen && (
            <FindBar
              field={find.field}
              query={find.query}
              onQuery={find.setQuery}
              report={report}
              controller={controller}
              onClose={find.close}
            />
          )}
          <section
            ref={stage}
            className="rp-stage"
            data-kind={entry.kind}
            aria-labelledby={titleId}
            // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and takes the keys that turn pages.
            tabIndex={0}
          >
            {entry.kind === 'pdf' && (
              <PeekPdf file={file} entry={entry} stage={stage} pages={pages} {...finding} />
            )}
            {(entry.kind === 'text' || entry.kind === 'doc') && (
              <ReadText file={file} kind={entry.kind} {...finding} />
            )}
            {entry.kind === 'image' && file.url && <img src={file.url} alt={file.name} />}
          </section>
        </div>
      </div>
    </div>
  );
}

/** React hands what happens here on to the row that has opened the peek, wherever the peek lies. */
const stay = (event: { stopPropagation(): void }): void => event.stopPropagation();
/**
 * React events rise through the tree of components, even out of a portal. The sheet lies deeper
 * than the veil, so its own key handler has run before these stop the event. The veil's mouse
 * press isn't listed, as its handler stops that itself.
 */
const KEPT_HERE = { onClick: stay, onPointerDown: stay, onPointerUp: stay, onKeyDown: stay, onKeyUp: stay };

interface ReadTextProps {
  file: ReceivedFile;
  kind: 'doc' | 'text';
  query: string;
  controller: RefObject<FindSteps | null>;
  report(state: FindReport): void;
}

function ReadText({ file, kind, ...finding }: ReadTextProps): ReactNode {
  const { t } = useTranslation();
  // An index of 0 must differ from none: "d7 0" is the first file of a delivery, "d7 " one without
  // an index. Files that shared a key would share an answer.
  const key = `${file.deliveryId} ${file.index ?? ''}`;
  const { answer, failure } = useAnswer('peek', key, () => readText(file, kind), t('teammate.peek.notRead'));
  if (!answer) return <PeekWaits failure={failure} />;
  return <PeekText {...answer} {...finding} isShown />;
}

/** Closed, it keeps what was typed. */
function useFindField(words: string, stage: RefObject<HTMLElement | null>) {
  const field = useRef<HTMLInputElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [query, setQuery] = useState(words);
  // The input is rendered only while the field is open, so open() finds no element the first time.
  // This runs once it is there.
  useEffect(() => {
    if (isOpen) field.current?.select();
  }, [isOpen]);
  return {
    field,
    isOpen,
    query,
    setQuery,
    open(): void {
      setOpen(true);
      // For a field that is open already: the state doesn't change, so the effect stays silent,
      // and the words are selected here to be typed over.
      field.current?.select();
    },
    close(): void {
      setOpen(false);
      // The input goes away with its focus. Without this the focus would fall out of the sheet,
      // and its key handler would hear nothing more.
      stage.current?.focus();
    },
  };
}

const GROWTH_MS = 240;

/** Shows from where the file comes. */
function useGrowth(sheet: RefObject<HTMLElement | null>, origin: Element | null | undefined): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it grows once.
  useLayoutEffect(() => {
    const box = origin?.getBoundingClientRect();
    // No origin gives no box, and one that is hidden or gone from the page has a width of 0.
    // Neither is a place to grow from.
    if (!box?.width || prefersReducedMotion()) return;
    // Measured before the animation starts, while the sheet lies untransformed at its final place.
    // As a layout effect this comes before the first paint, so the sheet doesn't flash at full
    // size.
    const start = { transform: flightTransform(box, sheet.current!.getBoundingClientRect()), opacity: 0 };
    sheet.current!.animate(
      [
        { ...start, transformOrigin: '0 0' },
        { transform: 'none', opacity: 1, transformOrigin: '0 0' },
      ],
      { duration: GROWTH_MS, easing: 'cubic-bezier(.2,.7,.2,1)' },
    );
  }, []);
}
