// What a document's frame must know of the writer, and forgets whenever it loads anew: how they like to type, and
// whether their changes are only suggestions.

import type { SuggestionMode } from '#shared/documents/tool-commands.ts';
import type { DocTypingPrefs } from '#shared/documents/typing-prefs.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { session } from '../../core/session/session.ts';
import { createStore, useStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { linkedLookNoticeClaimed } from '../../documents/intelligence/linked-look-notice.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { provideDocumentTools } from '../../editor/menus/menu-item.ts';
import { openDocUi } from '../../editor/menus/open-doc-ui.ts';
import { docTypingPrefs, followTypingPrefs, setDocTypingPrefs } from '../../editor/writing/typing-prefs.ts';
import { setWritingSuggestions, writingSuggestionsEnabled } from '../../editor/writing/writing-suggestions.ts';
import { openFile } from './open-file.ts';

/** For a document whose frame has just started. */
export function sendWritingModes(): void {
  toEditorFrame('doc:typing-prefs', docTypingPrefs());
  if (suggestModeOn()) sendSuggestMode();
}

/** Lets the document's menus switch them. What another window chooses counts here, too, until the function that this answers is called. */
export function provideWritingModes(): () => void {
  provideDocumentTools({
    openDocUi,
    docTypingPrefs,
    setDocTypingPrefs: changeTypingPrefs,
    suggestModeOn,
    writingSuggestionsEnabled,
    setWritingSuggestions,
    setSuggestMode,
  });
  return followTypingPrefs(() => toEditorFrame('doc:typing-prefs', docTypingPrefs()));
}

export function setSuggestMode(isOn: boolean): void {
  suggestingIn.set(isOn ? openFile.get()?.opening : undefined);
  sendSuggestMode();
  showToast(isOn ? `${t('menus.suggestingOn')} ${t('editorBar.vyrNotMarked')}` : t('menus.suggestingOff'));
}

/** For a screen that shows whether changes to the open page are only suggestions. */
export function useSuggestMode(): boolean {
  const opening = useStore(openFile, (file) => file?.opening);
  return useStore(suggestingIn) === opening && opening !== undefined;
}

/** The number of words stands in the corner of the page, or no longer. */
export function showLiveCount(isOn: boolean): void {
  changeTypingPrefs({ liveWordCount: isOn });
}

/** The page marks its linked values, or no longer. */
export function showLinkedLook(isOn: boolean): void {
  changeTypingPrefs({ linkedLook: isOn });
}

function changeTypingPrefs(change: Partial<DocTypingPrefs>): void {
  const isHiding = change.linkedLook === false && docTypingPrefs().linkedLook;
  setDocTypingPrefs(change);
  if (isHiding && !linkedLookNoticeClaimed()) showToast(t('pageIntel.linked.hidden'));
  toEditorFrame('doc:typing-prefs', docTypingPrefs());
}

/** Which opening of a page; the next page is written in as ever. */
const suggestingIn = createStore<number | undefined>(undefined);

function suggestModeOn(): boolean {
  const opening = suggestingIn.get();
  return opening !== undefined && opening === openFile.get()?.opening;
}

function sendSuggestMode(): void {
  const mode: SuggestionMode = { on: suggestModeOn(), by: session.get().user?.displayName ?? '' };
  toEditorFrame('toolbar:action', { command: 'docSuggesting', value: JSON.stringify(mode) });
}
