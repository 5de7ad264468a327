// The field at the foot of a thread: the person says in a sentence what they need.
import { FileText, Folder, ListPlus, SendHorizontal } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import { useStore } from '../../../core/store.ts';
import { useParserWarm } from '../../parser-warm/use-parser-warm.ts';
import { useSettledText } from '../../parser-warm/use-settled-text.ts';
import { PhonePhotosStrip } from '../notices/phone-photos-strip.tsx';
import { firstOf } from '../people/names.ts';
import type { ThreadEnv } from '../thread-env.ts';
import type { ThreadExtItem, ThreadItem } from '../view-model/thread.ts';
import { AskedNotes } from './asked-notes.tsx';
import './composer.css';
import { drafts, fillDraft, offerField, setDraft } from './drafts.ts';
import { examplesFor } from './examples.ts';
import { hintsFor } from './hints.ts';
import { ListEditor } from './list-editor.tsx';
import { shapeChip } from './shape-chip.ts';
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
  const closeList = (written: string): void => {
    setDraft(th.key, written);
    setList(false);
    requestAnimationFrame(() => field.current?.focus());
  };
  return (
    <div className="tt-composing">
      {ownQuery && <PhonePhotosStrip query={ownQuery} />}
      <Hints env={env} items={items} hasDock={hasDock} isBlocked={isBlocked || isList} />
      <form
        className="tt-composer"
        onSubmit={(event) => {
          event.preventDefault();
          if (!isBlocked) void asking.submit();
        }}
      >
        {isList ? (
          <ListEditor
            env={env}
            begun={text.replaceAll(', ', '\n')}
            isBusy={asking.isBusy}
            onSend={(list) => {
              closeList('');
              void asking.submit(list);
            }}
            onClose={closeList}
          />
        ) : (
          <>
            <textarea
              ref={field}
              data-testid="teammate-need"
              rows={1}
              dir="auto"
              aria-label={label}
              placeholder={label}
              maxLength={TEAMMATE_LIMITS.textMax}
              disabled={isBlocked}
              value={text}
              onChange={({ target }) => setDraft(th.key, target.value)}
              onKeyDown={(event) => {
                if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
                event.preventDefault();
                if (!isBlocked) void asking.submit();
              }}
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

function Hints({ env, items, hasDock, isBlocked }: Omit<ComposerProps, 'onAsked'>): ReactNode {
  const { t, locale, th, tm } = env;
  const isWarm = useParserWarm();
  const { files, folders } = tm.state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const group = useMemo(
    () =>
      isWarm || !th.sent.length
        ? hintsFor({
            th,
            items,
            hasDock,
            isBlocked,
            examples: examplesFor(th, tm.state),
            files,
            t,
            locale,
            now: new Date(),
          })
        : null,
    [isWarm, th, items, hasDock, isBlocked, files, folders, locale],
  );
  if (!group) return null;
  return (
    <div className="tt-hints" role="group" aria-label={group.label}>
      <span aria-hidden="true">{group.label}</span>
      {group.chips.map((hint) => {
        const Icon = hint.icon === 'folder' ? Folder : FileText;
        return (
          <Chip key={hint.text} title={hint.text} onClick={() => fillDraft(th.key, hint.text)}>
            <Icon size={14} aria-hidden="true" /> <bdi>{hint.label}</bdi>
          </Chip>
        );
      })}
    </div>
  );
}

/** Reading an ask waits until typing pauses: no letter waits for it. */
function Understood({ env: { t, locale }, text }: { env: ThreadEnv; text: string }): ReactNode {
  const isWarm = useParserWarm();
  const settled = useSettledText(text);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const shape = useMemo(
    () => (isWarm ? shapeChip(settled, t, locale, new Date()) : null),
    [isWarm, settled, locale],
  );
  return shape && text.trim() && <p className="tt-composer-note">{shape}</p>;
}

function labelFor({ kind, name }: ThreadEnv['th'], t: ThreadEnv['t']): string {
  if (kind === 'self') return t('teammate.thread.askSelf');
  if (kind === 'team') return t('teammate.thread.askTeam', { name });
  return t('teammate.thread.askThem', { name: kind === 'person' ? firstOf(name) : name });
}
