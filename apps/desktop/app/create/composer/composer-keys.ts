// The keys of the composer's field: sending, and taking what it proposes.
import type { KeyboardEvent } from 'react';
import { flushSync } from 'react-dom';

export interface ComposerKeys {
  value: string;
  setValue(value: string): void;
  canSend: boolean;
  submit(): void;
  /** What the empty field proposes. */
  suggestion: { placeholder: string; currentTarget: string };
}

export function composerKeyDown(event: KeyboardEvent<HTMLTextAreaElement>, keys: ComposerKeys): void {
  const { value, setValue, canSend, submit, suggestion } = keys;
  if (event.key === 'Enter' && (event.metaKey || event.ctrlKey)) {
    event.preventDefault();
    if (canSend) submit();
  } else if (event.key === 'Tab' && !event.shiftKey && value === '' && suggestion.currentTarget) {
    event.preventDefault();
    const field = event.currentTarget;
    flushSync(() => setValue(suggestion.currentTarget));
    field.setSelectionRange(field.value.length, field.value.length);
  }
}
