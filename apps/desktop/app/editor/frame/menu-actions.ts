// What the menus over the page do with a choice: most become a message to the frame, some open a screen of the shell.
import type { AiTextRange } from '#shared/frame/ai-edit.ts';
import type { ContextMenuContext, ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import { type GalleryConfig, readGalleryConfig } from '#shared/frame/gallery-config.ts';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { SendToFrame } from './frame-target.ts';
import { thisOpening } from './page-opening.ts';

export type MenuAction =
  'edit-source-gallery' | 'image-regen' | 'delete-multi' | 'gallery-config-open' | 'pin-context';
export type ClipboardAction = 'copy' | 'cut' | 'paste' | 'delete';

export type MediaType = 'image' | 'video' | 'audio';

/** What an AI request about one element, or about several, is told of them. */
export interface ElementAiContext {
  cssSelector: string;
  outerHTML: string;
  textContent: string;
  tagName: string;
  aiTextRange?: AiTextRange;
  multi?: true;
  elements?: Pick<ElementSelectionDTO, 'cssSelector' | 'outerHTML' | 'tagName'>[];
}

export interface PinnedElement {
  tagName: string;
  cssSelector: string;
  outerHTML: string;
  textContent: string;
  pageTitle: string;
}

/** What the shell does for the menus. A door without a function isn't shown. */
export interface MenuDoors {
  onSelectedElements?(elements: ElementSelectionDTO[]): void;
  onMultiSelectExited?(): void;
  onOpenMediaGallery?(
    type: MediaType,
    options: { intent: 'edit-source'; cssSelector: string; currentSrc?: string },
  ): void;
  /** Draws a picture again, as another try or with a change. */
  onImageRegen?(picture: { cssSelector: string; currentSrc: string }): void;
  onOpenGalleryConfig?(config: GalleryConfig): void;
  onPinAIContext?(element: PinnedElement): void;
  /** Settles when the run has ended, if it tells. */
  onAIPromptRun?(prompt: string, context: ElementAiContext, materialIds: string[]): unknown;
}

export interface MenuHost {
  send: SendToFrame;
  /** What the open menu is about. */
  menu(): ContextMenuContext | null;
  closeMenu(): void;
  doors(): MenuDoors;
  /** The words that are selected on the page now. */
  selectedWords(): string | null;
  /** Who holds the page's file, when it is locked. */
  fileLockHolder(): string | null;
}

/** The words that are selected on the page. */
export interface SelectedWords {
  text: string;
  /** Their markup, when the frame told it. */
  html?: string;
  /** There are more of them than the frame tells. */
  isCut?: boolean;
}

export interface MenuActions {
  /** Ends a selection of several elements too, unless it is to be kept. */
  onClose(options?: { keepSelection?: boolean }): void;
  /** Whether there is a screen or a command of the frame for this choice. What isn't offered isn't drawn. */
  offers(action: MenuAction | ClipboardAction | 'update-options'): boolean;
  onAIAction(action: MenuAction, context: ContextMenuContext): void;
  onAIPromptRun(prompt: string, context: ContextMenuContext, materialIds: string[]): unknown;
  /** For the element that the menu is about, or for the selected words in it. */
  onClipboardAction(action: ClipboardAction, words?: SelectedWords): void;
  onUpdateOptions(options: string[], context: ContextMenuContext): void;
  onToolbarAction(action: ToolbarAction): void;
}

const log = createLogger('frame');

export function createMenuActions(host: MenuHost): MenuActions {
  const act = (command: CommandName, value?: string) =>
    host.send('toolbar:action', value === undefined ? { command } : { command, value });
  /** They go only once the clipboard has them, and only if nothing else is selected by then. */
  const cutWords = async (words: SelectedWords): Promise<void> => {
    const [page, selected] = [thisOpening(), host.selectedWords()];
    if ((await copyWords(words)) && page.isOpen() && host.selectedWords() === selected) act('delete', 'cut');
  };
  const onClose: MenuActions['onClose'] = ({ keepSelection = false } = {}) => {
    const isOverSeveral = host.menu()?.multi === true;
    host.closeMenu();
    if (!isOverSeveral || keepSelection) return;
    host.send('multi-select:exit');
    host.doors().onSelectedElements?.([]);
    host.doors().onMultiSelectExited?.();
  };

  return {
    onClose,
    offers(action) {
      const { onOpenMediaGallery, onImageRegen, onOpenGalleryConfig, onPinAIContext } = host.doors();
      const doors: Record<typeof action, unknown> = {
        'edit-source-gallery': onOpenMediaGallery,
        'image-regen': onImageRegen,
        'gallery-config-open': onOpenGalleryConfig,
        'pin-context': onPinAIContext,
        'delete-multi': act,
        'update-options': true,
        copy: true,
        cut: true,
        paste: true,
        delete: true,
      };
      return Boolean(doors[action]);
    },
    onAIAction(action, context) {
      const one = context.multi ? null : context;
      if (log.isEnabled('debug')) log.debug('ai-context-menu', action, one?.tagName, one?.cssSelector);
      if (action === 'edit-source-gallery' && one) {
        onClose();
        const currentSrc = sourceOf(one);
        host.doors().onOpenMediaGallery?.(mediaTypeOf(one), {
          intent: 'edit-source',
          cssSelector: one.cssSelector,
          ...(currentSrc ? { currentSrc } : {}),
        });
      } else if (action === 'image-regen' && one) {
        onClose();
        host.doors().onImageRegen?.({ cssSelector: one.cssSelector, currentSrc: sourceOf(one) ?? '' });
      } else if (action === 'delete-multi') {
        if (!host.fileLockHolder()) act('deleteMulti');
      } else if (action === 'gallery-config-open' && one?.cssSelector) {
        host.doors().onOpenGalleryConfig?.(readGalleryConfig(one.cssSelector, (name) => one.attributes[name]));
      } else if (one) {
        const { tagName, cssSelector, outerHTML, textContent, pageTitle } = one;
        host.doors().onPinAIContext?.({ tagName, cssSelector, outerHTML, textContent, pageTitle });
      }
    },
    onAIPromptRun: (prompt, context, materialIds) =>
      host.doors().onAIPromptRun?.(prompt, aiContextOf(context), materialIds),
    onClipboardAction(action, words) {
      const context = host.menu();
      if (!context) return;
      if (words && action === 'copy') return void copyWords(words);
      if (words && action === 'cut') return void cutWords(words);
      if (words) return act('delete');
      if (context.multi) act(FOR_SEVERAL[action]);
      else act(FOR_ONE[action], context.cssSelector);
    },
    onUpdateOptions(options, context) {
      if (context.multi) return;
      const { cssSelector, tagName, attributes } = context;
      act('updateOptions', JSON.stringify({ cssSelector, options, tagName, inputType: attributes.type }));
    },
    onToolbarAction: (action) => host.send('toolbar:action', action),
  };
}

const FOR_SEVERAL: Readonly<Record<ClipboardAction, CommandName>> = {
  copy: 'copyMulti',
  cut: 'cutMulti',
  delete: 'deleteMulti',
  paste: 'pasteElement',
};

const FOR_ONE: Readonly<Record<ClipboardAction, CommandName>> = {
  copy: 'copyElement',
  cut: 'cutElement',
  delete: 'deleteSingleElement',
  paste: 'pasteElement',
};

/** The frame may write to the clipboard only while it has the keyboard, and now the menu has it. False: the person knows. */
async function copyWords({ text, html }: SelectedWords): Promise<boolean> {
  const as = (type: string, content: string) => new Blob([content], { type });
  const item = {
    'text/plain': as('text/plain', text),
    ...(html ? { 'text/html': as('text/html', html) } : {}),
  };
  try {
    await navigator.clipboard.write([new ClipboardItem(item)]);
    return true;
  } catch (error) {
    log.warn('[menu-copy] the clipboard refused the words', (error as Error).name);
    showToast(t('contextMenu.notCopied'), { kind: 'error' });
    return false;
  }
}

function aiContextOf(context: ContextMenuContext): ElementAiContext {
  if (!context.multi && !context.selectedElements) {
    const { cssSelector, outerHTML, textContent = '', tagName, aiTextRange } = context;
    return { cssSelector, outerHTML, textContent, tagName, ...(aiTextRange ? { aiTextRange } : {}) };
  }
  const several = context.multi ? context.elements : context.selectedElements!;
  const elements = several.map(({ cssSelector, outerHTML, tagName }) => ({
    cssSelector,
    outerHTML: outerHTML || `<${tagName}>`,
    tagName,
  }));
  return { cssSelector: '', outerHTML: '', textContent: '', tagName: '', multi: true, elements };
}

function mediaTypeOf({ tagName, attributes }: ElementSelectionDTO): MediaType {
  const tag = tagName.toLowerCase();
  if (tag === 'img') return 'image';
  return tag === 'audio' || (tag === 'div' && 'data-veskarune-audio' in attributes) ? 'audio' : 'video';
}

function sourceOf({ attributes }: ElementSelectionDTO): string | undefined {
  return attributes.src || attributes['data-original-url'] || attributes['data-embed-src'] || undefined;
}
