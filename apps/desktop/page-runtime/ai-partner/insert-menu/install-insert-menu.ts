/** Joins the insert menu to the frame: who writes where, what can be made here, and who hears the keys first. */
import type { AiPartnerSetting } from '#shared/frame/frame-channels.ts';
import type { ElementKindId } from '#shared/page/making/element-kinds.ts';
import { drawAskInShape, drawLabelHost } from '../../canvas/drawing/asking.ts';
import { __EDITOR_READONLY, __genInteractionLocked, __IS_TOUCH } from '../../core/frame/frame-state.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { provideAiPartner } from '../../core/neighbours/ai-partner.ts';
import { insertBelow } from '../../documents/writing/at-caret.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { holdTypingSteps } from '../../editing/session/live-typing.ts';
import type { DocAutocompleteApi, Surface } from '../asking/state.ts';
import type { PendingBlocks } from '../pending/pending-blocks.ts';
import { createPendingElement } from '../pending/placeholder.ts';
import { editAtRange } from '../target/caret-back.ts';
import { hasDocBlock, runDocBlock } from './doc-block-runs.ts';
import { type InsertMenu, initInsertMenu } from './insert-menu.ts';
import { insertMenuPicture } from './menu-picture.ts';
import { installPaletteHandOff } from './palette-hand-off.ts';
import { updatePlus } from './plus-button.ts';
import type { InsertMenuHost, MenuSurface } from './state.ts';

export interface InsertMenuNeeds {
  autocomplete: DocAutocompleteApi;
  setting(): AiPartnerSetting;
  surfaceOf(host: Element): Surface | null;
  pending: PendingBlocks;
}

/** Where the menu takes "/" itself. A touch screen has no room for it above its keyboard. */
export function insertMenuOwnsSlash(): boolean {
  return !__IS_TOUCH;
}

export function installInsertMenu({ autocomplete, setting, surfaceOf, pending }: InsertMenuNeeds): InsertMenu {
  const handOff = installPaletteHandOff(insertMenuOwnsSlash, () => autocomplete.dismiss());
  const surface = (): MenuSurface | null => {
    if (drawLabelHost()) return 'label';
    return editingElement && surfaceOf(editingElement);
  };
  /** In a document the person goes on in the line below it: an empty one, never in words that stood there before. */
  const placeBlock = (el: HTMLElement): boolean =>
    surface() === 'doc' ? insertBelow(el, 'Insert') : autocomplete.placeElement(el);
  const host: InsertMenuHost = {
    readOnly: () => __EDITOR_READONLY || __genInteractionLocked,
    editingHost: () => drawLabelHost() ?? editingElement,
    surface,
    pagePath: () => setting().pagePath,
    ownsSlash: insertMenuOwnsSlash,
    suppress: (isOn) => autocomplete.suppress(isOn),
    menuOpen: () => drawPlus(),
    elements: () => (setting().ai ? setting().rows : {}),
    createElement({ kind, source }, description, dataset) {
      const block = createPendingElement(
        document,
        { kind, source, description, dataset },
        surface() === 'deck',
      );
      if (placeBlock(block)) pending.open(block);
    },
    askUnavailable: (kind, source) =>
      postToHost('element-create:unavailable', { kind, ...(source && { source }) }),
    hasBlock: hasDocBlock,
    runDocBlock,
    placeMedia: (el) => void placeBlock(el),
    openPalette: (query) => handOff.openDocInsertPalette(query),
    acceptSuggestion: () => autocomplete.acceptShown(),
    acceptSuggestionReplacing: (prepare) => autocomplete.acceptShownReplacing(prepare),
    dropSuggestion: () => autocomplete.dismiss(),
    // Without an AI nobody is asked. Whoever wants no suggestions gets none here either, but can ask.
    get suggestBlocks(): InsertMenuHost['suggestBlocks'] {
      if (!setting().ai) return undefined;
      return (_spot, ask, onText, signal) => autocomplete.suggestElements(ask, onText, signal);
    },
    get forceSuggestion(): InsertMenuHost['forceSuggestion'] {
      if (!setting().ai || !setting().enabled) return undefined;
      return (onText, signal, skip) => autocomplete.forceHere(onText, signal, skip);
    },
    get askHere(): InsertMenuHost['askHere'] {
      if (!setting().ai) return undefined;
      const label = drawLabelHost();
      return async (text) => (label ? drawAskInShape(label, text) : autocomplete.askHere(text));
    },
    editAt: editAtRange,
    report(action, { rank, ...details }) {
      const told = { ...details, ...(rank !== undefined && { index: rank }), ...surfaceTold(surface()) };
      postToHost('editor-ai:event', { feature: 'at_menu', action, ...told });
    },
  };
  const menu = initInsertMenu(host);
  const openInsertMenu = (kind?: ElementKindId) => {
    autocomplete.dismiss();
    menu.open(kind);
  };
  /** On a touch screen, the menu would lie under the keyboard. */
  function drawPlus(): void {
    const canOpen = !__IS_TOUCH && !menu.isOpen() && !host.readOnly() && surface() === 'doc';
    updatePlus(canOpen ? editingElement : null, openInsertMenu);
  }
  provideAiPartner({ insertMenuPicture, openInsertMenu });
  // What stands behind a trigger is no text yet: it makes an undo step only when it stays.
  holdTypingSteps(menu.isOpen);

  addEventListener(
    'keydown',
    (event) => {
      if (!menu.onMenuKey(event) && !handOff.onKey(event)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
  // The words of a drawing are kept from everybody else; all others have been put right by the editor when they come here.
  addEventListener('input', (event) => drawLabelHost() && hear(event), true);
  addEventListener('input', (event) => !drawLabelHost() && hear(event));
  addEventListener('compositionend', () => setTimeout(() => menu.check(true)), true);
  document.addEventListener('selectionchange', () => {
    menu.onSelectionChange();
    drawPlus();
  });
  addEventListener('scroll', drawPlus, { capture: true, passive: true });
  addEventListener('resize', drawPlus);

  function hear(event: Event): void {
    const { inputType = '', isComposing } = event as InputEvent;
    if (!isComposing && !isOverlayElement(event.target)) menu.check(inputType === 'insertText');
  }
  return menu;
}

function surfaceTold(surface: MenuSurface | null): { surface?: string } {
  if (!surface) return {};
  return { surface: surface === 'deck' ? 'slides' : surface === 'label' ? 'drawing' : surface };
}
