// The field at the foot of a thread: the person says in a sentence what they need.
import { ListPlus, SendHorizontal } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { isTouchOnly } from '../../../core/kit/media-query.ts';
import { RequestField } from '../../../core/kit/request/request-field.tsx';
import { useStore } from '../../../core/store.ts';
import { W3Slot } from '../extensions/layers.tsx';
import { PhonePhotosStrip } from '../notices/phone-photos-strip.tsx';
import { firstOf } from '../people/names.ts';
import type { ThreadEnv } from '../thread-env.ts';
import type { ThreadExtItem, ThreadItem } from '../view-model/thread.ts';
import { AskedNotes } from './asked-notes.tsx';
import './composer.css';
import { drafts, offerField, setDraft } from './drafts.ts';
import { HintChips } from './hint-chips.tsx';
import { asLines } from './list-ask.ts';
import { ListEditor } from './list-editor.tsx';
import { Understood } from './understood.tsx';
import { useAsking } from './use-asking.ts';

export interface ComposerProps {
  env: ThreadEnv;
  /** The thread's rows, in the order of time. */
  items: readonly (ThreadItem | ThreadExtItem)[];
  /** The person is deciding on an ask. */
  hasDock: boolean;
  /** Nobody can be asked here now. */
  isBlocked: boolean;
  /** An ask went out; what comes of it isn't known yet. */
  onAsked(words: string): void;
}

/** One for each thread: give it the thread's key. None where a firm asks its client. */
export function Composer(props: ComposerProps): ReactNode {
  const { kind, person } = props.env.th;
  return (kind !== 'firm' || person) && <Asking {...props} />;
}

function Asking({ env, items, hasDock, isBlocked, onAsked }: ComposerProps): ReactNode {
  const { t, th } = env;
  const text = useStore(drafts, (all) => all[th.key] ?? '');
  const field = useRef<HTMLTextAreaElement>(null);
  const [isList, setList] = useState(false);
  /** What was asked of one's own computers may lie on this phone, too. */
  const [ownQuery, setOwnQuery] = useState('');
  const asking = useAsking(env, (words) => {
    if (th.kind === 'self') setOwnQuery(words);
    onAsked(words);
  });
  const label = labelFor(th, t);

  useEffect(
    () =>
      offerField(
        th.key,
        (ask) => writeOver(field.current, ask) || setDraft(th.key, ask),
        () => field.current?.focus(),
      ),
    [th.key],
  );
  const closeList = (): void => {
    // The next letter may be on its way, and belongs behind the last one.
    flushSync(() => setList(false));
    field.current?.focus();
    field.current?.setSelectionRange(text.length, text.length);
  };
  return (
    <div className="tt-composing">
      {th.kind === 'self' && <PhonePhotosStrip query={text.trim() || ownQuery} />}
      <HintChips env={env} items={items} hasDock={hasDock} isBlocked={isBlocked || isList} />
      <form
        className="tt-composer"
        onSubmit={(event) => {
          event.preventDefault();
          if (isBlocked) return;
          // The button that was pressed is switched off, and what is typed next belongs here.
          if (!isTouchOnly()) field.current?.focus();
          void asking.submit();
        }}
      >
        {isList ? (
          <ListEditor
            env={env}
            begun={asLines(text)}
            isBusy={asking.isBusy}
            onChange={(list) => setDraft(th.key, list)}
            onSend={(list) => {
              closeList();
              void asking.submit(list);
            }}
            onClose={closeList}
          />
        ) : (
          <>
            <RequestField
              ref={field}
              data-testid="teammate-need"
              aria-label={label}
              placeholder={label}
              maxLength={TEAMMATE_LIMITS.textMax}
              disabled={isBlocked}
              value={text}
              onChange={({ target }) => setDraft(th.key, target.value)}
              onSend={() => isBlocked || void asking.submit()}
            />
            <IconButton label={t('teammate.asklist.open')} disabled={isBlocked} onClick={() => setList(true)}>
              <ListPlus size={18} />
            </IconButton>
            <IconButton
              type="submit"
              look="primary"
              label={t('teammate.thread.ask')}
              disabled={!text.trim() || isBlocked}
            >
              <SendHorizontal size={18} />
            </IconButton>
          </>
        )}
        {!isList && <Understood env={env} text={text} />}
        {!isList && <W3Slot name="newAsk" env={env} text={text} />}
        <AskedNotes env={env} asking={asking} isStanding={asking.standing === text.trim()} />
      </form>
    </div>
  );
}

/** As if it was typed: the browser's own undo gives back what stood there. False where it can't be done so. */
function writeOver(field: HTMLTextAreaElement | null, text: string): boolean {
  if (!field) return false;
  field.focus();
  field.select();
  return document.execCommand('insertText', false, text);
}

function labelFor({ kind, name }: ThreadEnv['th'], t: ThreadEnv['t']): string {
  if (kind === 'self') return t('teammate.thread.askSelf');
  if (kind === 'team') return t('teammate.thread.askTeam', { name });
  return t('teammate.thread.askThem', { name: kind === 'person' ? firstOf(name) : name });
}
