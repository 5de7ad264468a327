/** How a document is written in, beyond what every text can do. */

import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { provideDocuments } from '../../core/neighbours/documents.ts';
import { provideInsertSpaces } from '../../editing/caret/inserted-blocks.ts';
import { offerKeysTo } from '../../editing/keys/key-handler.ts';
import { followTypingPrefs } from '../../editing/session/typing-preferences.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { framedWordsClick, noteFramedWordsPress } from './control-words.ts';
import { docPagePress, leaveDesk } from './desk-press.ts';
import {
  docAlignOf,
  isWordsControl,
  markDocObjectInsert,
  setObjectAlign,
  setObjectFlow,
} from './document-objects.ts';
import { dropEmptySelection, openDoubleClicked } from './double-clicks.ts';
import { tidyNativeFormat } from './native-formats.ts';
import { selectedEquationKey } from './opened-equation.ts';
import { docTrailingLinePress, trailingLineKey } from './trailing-line.ts';
import { docTypingRuleKey } from './typing-rules.ts';
import { docWordCount, scheduleLiveWordCount } from './word-count.ts';
import { writingStateKey } from './writing-state.ts';

/** Heard before the page's own selecting. */
export function installWritingPresses(): void {
  document.addEventListener(
    'mousedown',
    (event) => {
      // Has to come first: it notes a press only within the button that is already selected, and
      // docPagePress may deselect that.
      noteFramedWordsPress(event);
      // A press in a tab is not one on the desk, so it gets through to the trailing line, though
      // docPagePress has left the desk by then.
      if (!docPagePress(event)) docTrailingLinePress(event);
    },
    true,
  );
  // Opens the words only if the pointer stayed within 4 px of the noted press: 3 across and 4 down
  // makes 5, and the click passes on.
  document.addEventListener('click', framedWordsClick, true);
  document.addEventListener('dblclick', openDoubleClicked, true);
  // Heard on the way back up, so a double click on a formula, stopped in the capture phase,
  // doesn't get here.
  document.addEventListener('dblclick', dropEmptySelection);
}

export function installWriting(): void {
  provideDocuments({ docAlignOf, isDocProseControl: isWordsControl });
  provideInsertSpaces({ markDocObjectInsert });
  // Enter on a selected formula opens it and ends there; the typing rules see the key only when
  // that answers false.
  offerKeysTo('typing-rules', (event, host) => selectedEquationKey(event) || docTypingRuleKey(event, host));
  followTypingPrefs(scheduleLiveWordCount);
  onHostMessage('selection:clear', leaveDesk);
  registerToolbarCommands({
    docWordCount: () => postToHost('doc:ui', { live: docWordCount() }),
    docObjectFlow: setObjectFlow,
    docObjectAlign: setObjectAlign,
  });
  // Heard before the key moves the caret, whose place is compared with the one found after a
  // timeout.
  document.addEventListener('keydown', trailingLineKey, true);
  document.addEventListener('keydown', writingStateKey, true);
  // Captured, so the tags are tidied before listeners further down the page hear the input.
  document.addEventListener('input', (event) => tidyNativeFormat(event as InputEvent), true);
  document.addEventListener('input', scheduleLiveWordCount);
  document.addEventListener('selectionchange', scheduleLiveWordCount);
}
