// The rail of the open deck, bound to the shell's page, its address and its file.
import { Clapperboard } from 'lucide-react';
import { type ReactNode, Suspense, useEffect, useMemo, useRef, useState } from 'react';
import { readDeckSlideParam, writeDeckSlideParam } from '../../../core/address/page-address.ts';
import { warmUpAtRest } from '../../../core/boot/warm-up.ts';
import { lazyNamed, loadScreen } from '../../../core/host/lazy-named.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { useStore } from '../../../core/store.ts';
import { DECK_MOTION_EVENT } from '../../../core/window-events.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { DeckRail, type OnSlideOp } from '../../../editor/deck/deck-rail.tsx';
import type { ApplyDesign, DesignPieces } from '../../../editor/deck/deck-templates.tsx';
import { deckWordsOf } from '../../../editor/deck/deck-words.ts';
import { parseDeck } from '../../../editor/deck/parsed-deck.ts';
import { DeckToolButton } from '../../../editor/deck/rail-pieces.tsx';
import { hasMoreThanWords } from '../../../editor/deck/slide-text.ts';
import { takeTemplateRequest } from '../../../editor/deck/template-rail.ts';
import type { ChosenSlide } from '../../../editor/deck-tools/motion-channel.ts';
import { ThemeButton } from '../../../editor/deck-tools/theme-button.tsx';
import { flattenFiles } from '../../../editor/find/file-match.ts';
import { previewAddress } from '../../../editor/frame/frame-address.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { thisOpening } from '../../../editor/frame/page-opening.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { afterNextEdit } from '../../../editor/reports/next-edit.ts';
import { deckTemplateApply } from '../../creating/deck-template.ts';
import { allFolders } from '../../files/tree/look-through.ts';
import { commentCount } from '../comments/comment-count.ts';
import { pageStands } from '../page-stands.ts';
import { launchFullscreenPreview } from '../preview/preview-mode.ts';
import { operateOnSlides } from './slide-operation.ts';

const MotionPanel = lazyNamed(() => import('../../../editor/deck-tools/motion-panel.tsx'), 'MotionPanel');

/** They come while nothing else is to be done: a talk is often finished where there is no connection. */
const TOOLS = [() => loadScreen(MotionPanel), () => import('../../../editor/deck-tools/theme-picker.tsx')];

/**
 * Made once, outside the component. A lazy component that was made anew during a render would be
 * another type to React, which would then mount it afresh.
 */
const DESIGN_PIECES: DesignPieces = {
  Preview: lazyNamed(() => import('../../../create/kits/kit-preview.tsx'), 'KitPreview'),
  Customize: lazyNamed(() => import('../../../create/kits/kit-customize.tsx'), 'KitCustomize'),
};

/**
 * Binds the rail and the motion panel to the open file. Changes to the slides go out to the page's
 * frame, and the rail is drawn from the text that comes back in as a prop, so nothing here keeps a
 * copy of the slides.
 */
export function OpenDeck(props: { text: string; filePath: string; canEdit: boolean }): ReactNode {
  const { text, filePath, canEdit } = props;
  const { t, locale } = useTranslation();
  const active = useSlideOnStage();
  const commentAnchors = useStore(commentCount, ({ anchors }) => anchors);
  // Asked in the initializer, so that the request is taken when the deck is mounted and later
  // renders keep that answer.
  const [isNew] = useState(() => takeTemplateRequest(filePath));
  /** The tool that stands beside the page. */
  const [tool, setTool] = useState<'motion' | null>(null);
  // The count of requests goes back to 0 with the panel. Otherwise opening it later by its button
  // would still carry the old wish for the notes.
  const close = () => {
    setTool(null);
    setNotesAsked(0);
  };
  /** How often the person has asked for the speaker notes in it. */
  const [notesAsked, setNotesAsked] = useState(0);
  const [chosen, setChosen] = useState<ChosenSlide | null>(null);
  const operate: OnSlideOp = (kind, index, value, id) => {
    // A new object for each choice, so that choosing the same slide twice still reaches the panel
    // as a change. The other operations leave the choice as it is.
    if (kind === 'goto') setChosen({ index, id });
    operateOnSlides(kind, index, value, id);
  };
  useEffect(() => {
    if (canEdit) void warmUpAtRest(TOOLS, pageStands());
  }, [canEdit]);
  useEffect(() => {
    const onMotion = (event: Event) => {
      setTool('motion');
      // A count and not a flag: a second request while the panel is open turns 1 into 2, which the
      // panel can notice, where true would stay true.
      if ((event as CustomEvent).detail === 'notes') setNotesAsked((times) => times + 1);
    };
    window.addEventListener(DECK_MOTION_EVENT, onMotion);
    return () => window.removeEventListener(DECK_MOTION_EVENT, onMotion);
  }, []);
  // The text changes with the edits, so it is parsed for the panel only while that is open.
  // Closed, the list is empty.
  const slides = useMemo(() => (tool === 'motion' ? parseDeck(text).slides : []), [tool, text]);

  /** Its way back is that of the last design only. */
  const lost = useRef<{ dismiss(): void }>(null);
  // Applies a design and offers a way back when the deck held more than words. The order matters:
  // the old notice goes first, then the page and its slides are noted, and only then does the work
  // begin that may change both.
  const apply: ApplyDesign = async (design, theme) => {
    // Its undo takes back the latest change, which would soon be this design and not the one that
    // the notice spoke of.
    lost.current?.dismiss();
    // Taken before the wait, so that the undo goes to the opening in which the design was chosen,
    // even if another page is open by then.
    const page = thisOpening();
    // The slides as they were before the design, since the warning is about what they held. The
    // outer list of the same name won't do: it is empty while the motion panel is closed.
    const { slides } = parseDeck(text);
    const kit = design && { slug: design.slug, revision: design.revision, theme };
    // Reads the words out of the text that it is handed, because the text of this render may be
    // out of date when it is called.
    const wordsOf = (now: string) => deckWordsOf(parseDeck(now).slides);
    const isApplied = await deckTemplateApply(kit, wordsOf, { t, locale });
    // A deck of words alone loses nothing that the notice could speak of, and a design that wasn't
    // applied leaves nothing to undo.
    if (isApplied && slides.some(hasMoreThanWords)) {
      const action = { label: t('common.undo'), onClick: () => void page.send('toolbar:undo') };
      lost.current = showToast(t('deck.templateWordsOnly'), { kind: 'warning', durationMs: 10_000, action });
      // It takes back what was done last, so it is for as long as that is the design.
      afterNextEdit(lost.current.dismiss);
    }
    return isApplied;
  };
  // Made absolute against the window's own address, as a base for the relative addresses in the
  // deck.
  const baseUrl = new URL(previewAddress(filePath, false), location.href).href;
  return (
    <>
      <DeckRail
        content={text}
        baseUrl={baseUrl}
        active={active}
        canEdit={canEdit}
        commentAnchors={commentAnchors}
        offersTemplates={isNew}
        onOp={operate}
        onPresent={() => void launchFullscreenPreview({ present: true })}
        onHistory={(way) => toEditorFrame(`toolbar:${way}`)}
        files={workspaceFiles}
        onApplyTemplate={apply}
        designPieces={DESIGN_PIECES}
        tools={
          <>
            <ThemeButton
              content={text}
              baseUrl={baseUrl}
              active={active}
              onPreview={(rot) => toEditorFrame('deck:theme-preview', { rot })}
              onApply={(rot) => toEditorFrame('deck:theme-apply', { rot })}
            />
            <DeckToolButton
              label={t('deckMotion.title')}
              isOpen={tool === 'motion'}
              Icon={Clapperboard}
              onToggle={() => (tool === 'motion' ? close() : setTool('motion'))}
            />
          </>
        }
      />
      <Suspense>
        {tool === 'motion' && canEdit && (
          <MotionPanel
            slides={slides}
            chosen={chosen}
            canEdit={canEdit}
            notesAsked={notesAsked}
            onClose={close}
          />
        )}
      </Suspense>
    </>
  );
}

/** None where they can't be read: decks are found by their words, too. */
async function workspaceFiles(): Promise<string[]> {
  // A failure becomes an empty list, so whoever asks for the files gets an answer and no error.
  const folders = await allFolders().catch(() => []);
  // Each folder is wrapped as a node that bears its path as a name, so that several folders can be
  // flattened in one go.
  return flattenFiles(folders.map(({ path, tree }) => ({ name: path, tree }))).map(({ path }) => path);
}

/** The address follows it, so that a reload and a presentation begin there. */
function useSlideOnStage(): number {
  // Begins at the slide of the address, or at the first, until the frame makes its first report.
  const [active, setActive] = useState(() => readDeckSlideParam() ?? 0);
  useEffect(
    () =>
      onFrameReport('deck:state', (state) => {
        // Tabbed documents report on this channel as well. Their tab number must neither move the
        // rail nor get into the address.
        if (state?.navigator !== 'filmstrip') return;
        setActive(state.active);
        // The frame counts from 0 and the address from 1: slide 2 of the frame is written as 3.
        // The first slide is written as null, as it needs no mention.
        writeDeckSlideParam(state.active > 0 ? state.active + 1 : null);
      }),
    [],
  );
  return active;
}
