// What the speaker wants to remember at the slide on stage.
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { NOTES_MAX } from '#shared/page/speaker-notes.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Field } from './motion-fields.tsx';

/** So long nobody types before the notes are taken over, as one change. */
const PAUSE_MS = 1200;

/** For one slide: another one has another `key`. */
export function MotionNotes({ notes, onWrite }: { notes: string; onWrite(text: string): void }): ReactNode {
  const { t } = useTranslation();
  const [typed, setTyped] = useState<string | null>(null);
  const pause = useRef(0);
  const field = useRef<HTMLTextAreaElement>(null);
  const write = useEffectEvent(() => {
    clearTimeout(pause.current);
    if (typed !== null && typed !== notes) onWrite(typed);
  });
  useEffect(() => {
    if (typed === null) return;
    pause.current = window.setTimeout(() => write(), PAUSE_MS);
    return () => clearTimeout(pause.current);
  }, [typed]);
  // What the deck didn't take is still there.
  const takeOver = useEffectEvent(() => {
    if (document.activeElement !== field.current) setTyped(null);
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
          onChange={(event) => setTyped(event.target.value)}
          onBlur={() => write()}
        />
      )}
    </Field>
  );
}
