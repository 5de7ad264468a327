// What the speaker wants to remember at the slide on stage.
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { NOTES_MAX, normalizeNotes } from '#shared/page/speaker-notes.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type HeldWords, holdWords } from '../reports/held-words.ts';
import { endTypedBeside, typedBeside, WRITTEN_WITHIN_MS } from '../reports/typed-beside.ts';
import { Field } from './motion-fields.tsx';

/** So long nobody types before the notes are taken over, as one change. */
const PAUSE_MS = 1200;

interface MotionNotesProps {
  notes: string;
  slideId: string | undefined;
  onWrite(text: string): void;
}

/** For one slide: another one has another `key`. */
export function MotionNotes({ notes, slideId = '', onWrite }: MotionNotesProps): ReactNode {
  const { t } = useTranslation();
  const [typed, setTyped] = useState<string | null>(null);
  const words = useRef<HeldWords | null>(null);
  /** The deck has what was typed; what stands there now may be a colleague's. */
  const isTaken = useRef(true);
  const field = useRef<HTMLTextAreaElement>(null);
  const write = useEffectEvent(() => {
    if (typed === null || isTaken.current) return;
    if (normalizeNotes(typed) !== notes) return onWrite(typed);
    // The person has taken back what they typed.
    isTaken.current = true;
    endTypedBeside(slideId);
  });
  useEffect(() => {
    const held = holdWords(() => write(), PAUSE_MS);
    words.current = held;
    return () => {
      held.end();
      setTimeout(endTypedBeside, WRITTEN_WITHIN_MS, slideId);
    };
  }, [slideId]);
  // What the deck didn't take is still there.
  const takeOver = useEffectEvent(() => {
    const isOwn = normalizeNotes(typed) === notes;
    if (isOwn) isTaken.current = true;
    // Written on with the old text in it, the field would take a colleague's words away.
    const isChangedSince = isTaken.current && !isOwn;
    if (isTaken.current) endTypedBeside(slideId);
    if (isChangedSince || document.activeElement !== field.current) setTyped(null);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the notes are what it waits for.
  useEffect(() => takeOver(), [notes]);
  return (
    <Field label={t('deckMotion.notes')}>
      {(id) => (
        <textarea
          ref={field}
          id={id}
          className="ds-field mo-notes"
          rows={4}
          maxLength={NOTES_MAX}
          placeholder={t('deckMotion.notesHint')}
          value={typed ?? notes}
          onChange={(event) => {
            setTyped(event.target.value);
            isTaken.current = false;
            if (slideId) typedBeside.set({ as: 'notes', id: slideId, text: event.target.value });
            words.current?.typed();
          }}
          onBlur={() => words.current?.handOver()}
        />
      )}
    </Field>
  );
}
