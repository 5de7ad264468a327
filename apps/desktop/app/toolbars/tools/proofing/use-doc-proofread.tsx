// The cards of proofreading and of a word's meaning, beside the open document. They come with the first message that needs
// them, and go with the document.
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { useStore } from '../../../core/store.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { onDocUi } from '../../../editor/reports/frame-reports.ts';
import { docTypingPrefs, useDocTypingPref } from '../../../editor/writing/typing-prefs.ts';
import { DefinitionPanel } from './definition-card.tsx';
import { ProofPanel } from './proof-card.tsx';
import { startProofreader } from './proofreader.ts';

export interface ProofCardsProps {
  first: DocUiMessage;
  /** The document's path. */
  path: string;
}

export function ProofCards({ first, path }: ProofCardsProps): ReactNode {
  return useDocProofread(first, path, sendToPage);
}

export function useDocProofread(
  first: DocUiMessage,
  path: string,
  send: (action: ToolbarAction) => void,
): ReactNode {
  const [reader] = useState(() =>
    startProofreader(send, () => toEditorFrame('doc:typing-prefs', docTypingPrefs()), path),
  );
  useEffect(() => reader.movedTo(path), [reader, path]);
  const hearFirst = useEffectEvent(() => reader.hear(first));
  useEffect(() => {
    hearFirst();
    const end = onDocUi(reader.hear);
    return () => {
      end();
      reader.end();
    };
  }, [reader]);
  const isAuto = useDocTypingPref('spellcheck');
  useEffect(() => {
    if (!isAuto) reader.endAuto();
  }, [reader, isAuto]);
  const { card, definition } = useStore(reader.view);
  if (card) return <ProofPanel card={card} reader={reader} />;
  return definition && <DefinitionPanel {...definition} onClose={reader.close} />;
}

/** The cards leave the keyboard where it is. */
function sendToPage(action: ToolbarAction): void {
  toEditorFrame('toolbar:action', action);
}
