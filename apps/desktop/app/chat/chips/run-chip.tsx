// What happens when a chip is pressed. The screen says what sending, attaching and saving mean.
import { type ReactNode, useRef } from 'react';
import { CHAT_ATTACH_ACCEPT } from '#shared/chat/attachment-rules.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { focusDock } from '../composer/dock.tsx';
import type { ChatChip } from './starters.ts';
import type { TriedKind } from './tried.ts';

export interface ChipHandlers {
  disabled?: boolean;
  onSend(text: string): void;
  /** The text goes along with the files. */
  onAttach(files: File[], text: string): void;
  /** Not there for whoever can't put anything into Files. */
  onSave?(): void;
  onResend(): void;
}

/** The chip goes away; what is typed next belongs into the field. Under a finger that would bring up the keyboard. */
export function writeOn(): void {
  if (matchMedia('(pointer: fine)').matches) focusDock();
}

/** `picker` must be on screen: it opens the dialog for files. */
export function useRunChip(
  handlers: ChipHandlers,
  markTried?: (kind: TriedKind) => void,
): { run(chip: ChatChip): void; picker: ReactNode } {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  const text = useRef('');

  function run({ action, kind }: ChatChip): void {
    if (handlers.disabled) return;
    if (kind === 'plan') markTried?.('plan');
    if (action.type === 'save') handlers.onSave?.();
    else if (action.type === 'attach') {
      text.current = t(action.message);
      input.current?.click();
    } else {
      if (action.type === 'resend') handlers.onResend();
      else handlers.onSend(action.type === 'say' ? action.text : t(action.message));
      writeOn();
    }
  }

  const picker = (
    <input
      ref={input}
      type="file"
      hidden
      multiple
      accept={CHAT_ATTACH_ACCEPT}
      onChange={({ currentTarget }) => {
        const files = [...(currentTarget.files ?? [])];
        // So that the same file can be picked again.
        currentTarget.value = '';
        if (files.length > 0) handlers.onAttach(files, text.current);
      }}
    />
  );
  return { run, picker };
}
