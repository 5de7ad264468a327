// The text of a field that is sent when the field is left. It follows the value from outside, except over what the person
// has typed and what hasn't been taken yet.
import { useState } from 'react';

export function useDraft(value: string): [text: string, type: (text: string) => void] {
  const [draft, setDraft] = useState({ of: value, text: value });
  let { text } = draft;
  if (draft.of !== value) {
    if (text === draft.of) text = value;
    setDraft({ of: value, text });
  }
  return [text, (typed) => setDraft((now) => ({ ...now, text: typed }))];
}
