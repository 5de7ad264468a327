// The person's own thread on a computer whose files can be searched: each letter finds them, and a question is answered out
// of them.
import { Search, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { isDialogOpen } from '../../../core/kit/dialogs/keyboard-place.ts';
import { offerField } from '../../thread/composer/drafts.ts';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import { w3InterceptAsk } from '../../thread/extensions/registry.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { AnswerView } from '../answers/answer-view.tsx';
import { lineAsks } from '../answers/own-answer.ts';
import { PanelFind } from '../find/panel-find.tsx';
import { searchLearnBridge } from '../learning/learn-bridge.ts';
import { SearchCapture } from '../learning/search-capture.ts';
import { SpellNote } from '../notes/spell.tsx';
import { useWhoseMemory, WhoseLine } from '../notes/whose.tsx';
import { MoreFolders } from '../panel/list/more-folders.tsx';
import { CueLines } from '../results/rows/cue-lines.tsx';
import { CutClosest } from '../results/rows/cut-closest.tsx';
import '../results/rows/result-row.css';
import { cutView } from '../words/cut-view.ts';
import './mine-search.css';
import { MineElsewhere } from './row-looks.tsx';
import { SearchRow } from './search-row.tsx';
import { type Answerer, useAnswerer } from './use-answerer.ts';
import { type MineActs, useMineActs } from './use-mine-acts.ts';
import { type SearchBox, useSearchBox } from './use-search-box.ts';

/**
 * Stands apart from `Searching` so that the hooks there run only where the host has `mine`. This
 * check is also what the `host.mine!` further down relies on.
 */
export function MineSearch({ env }: SlotProps): ReactNode {
  return env.host.mine && <Searching env={env} />;
}

function Searching({ env }: { env: ThreadEnv }): ReactNode {
  const { t, host, tm } = env;
  // Made in the initializer, so one capture lasts as long as the component. Without a bridge its
  // events simply go nowhere.
  const [capture] = useState(() => {
    const bridge = searchLearnBridge();
    return new SearchCapture((event) => void bridge?.event(event));
  });
  // Both are needed: a host that can send, and at least one other person in the thread's people.
  // It decides the placeholder as well as what the rows offer.
  const canSend = Boolean(host.mine!.send) && tm.state.people.some(({ isMe }) => !isMe);
  const box = useSearchBox(env, canSend, capture);
  const list = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const whose = useWhoseMemory(host.mine, box.query, box.answer?.whoseKnown);
  const acts = useMineActs(env, box, capture, list, ({ holder }) => {
    // "My dad's passport": it says who that is.
    if (!whose.known && holder) void whose.remember(box.query, holder);
  });
  const answerer = useAnswerer(host.mine!);
  const { text, setText } = box;
  const { key } = env.th;
  // The effect below runs once per `key`, while `setText` may be another function after each
  // render. Through the ref, words offered later reach the newest one.
  const latest = useRef(setText);
  latest.current = setText;
  useEffect(() => {
    const write = (): void => field.current?.focus({ preventScroll: true });
    // Its code may come after the thread has opened, when nobody writes anywhere yet.
    const { activeElement: now, body } = document;
    // Takes the keyboard only if nobody has it, or if it is in the side bar. An open dialog keeps
    // it, and on a touch screen nothing is focused, as that could bring up the on-screen keyboard.
    const isFree = !now || now === body || now.closest('.tt-side') !== null;
    if (isFree && !isDialogOpen() && !matchMedia('(pointer: coarse)').matches) write();
    // What comes back is handed to React as the effect's cleanup, so the offer ends when the key
    // changes or the search goes away.
    return offerField(
      key,
      (words) => {
        latest.current(words);
        write();
      },
      write,
    );
  }, [key]);

  // An extension may take the line first, then it is judged whether it asks something, and only a
  // question goes to the answerer. Each `await` gives the person time to type, so the field is
  // compared again after it.
  async function submit(): Promise<void> {
    const line = text;
    if (w3InterceptAsk({ threadKey: 'self', kind: 'search', text: line.trim() })) return setText('');
    // Without an answerer nothing is a question, and the line isn't examined at all.
    const isQuestion = answerer !== null && (await lineAsks(line));
    // What was typed meanwhile is another line.
    if (field.current?.value !== line) return;
    if (!isQuestion) return setText(line);
    // Returns before the line is emptied, so a question sent during another one stays in the
    // field.
    if (answerer.busy) return;
    // Emptied before asking, since the answer is shown only while there is no text. A failed ask
    // puts the line back below.
    setText('');
    if (await answerer.ask(line)) return;
    env.say(t('teammate.mine.actionFailed'));
    // What was typed since stays.
    if (field.current?.value === '') latest.current(line);
  }

  return (
    <section className="ms" aria-label={t('teammate.mine.label')} data-testid="mine-search" onKeyDown={onArrow}>
      <div ref={list} className="ms-found">
        {answerer?.last && !text && <Answer env={env} acts={acts} answerer={answerer} />}
        {text && <WhoseLine t={t} {...whose} />}
        <Found env={env} box={box} acts={acts} canSend={canSend} />
        {!text && !answerer?.last && (
          <MoreFolders t={t} mine={host.mine!} onLeft={() => field.current?.focus()} />
        )}
      </div>
      <form
        className="ms-box"
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself, which would load the page anew.
          event.preventDefault();
          void submit();
        }}
      >
        <Search size={18} aria-hidden="true" />
        <input
          ref={field}
          type="text"
          dir="auto"
          autoComplete="off"
          spellCheck={false}
          aria-label={t('teammate.mine.label')}
          placeholder={t(canSend ? 'teammate.mine.placeholderSend' : 'teammate.mine.placeholder')}
          data-testid="mine-input"
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        {text && (
          <IconButton
            label={t('teammate.mine.clear')}
            onClick={() => {
              // The button goes away together with the text. Without the next line the keyboard
              // would be left on nothing.
              setText('');
              field.current?.focus();
            }}
          >
            <X size={16} />
          </IconButton>
        )}
      </form>
    </section>
  );
}

interface FoundProps {
  env: ThreadEnv;
  box: SearchBox;
  acts: MineActs;
  canSend: boolean;
}

/**
 * Shows what the box has for the current line, and nothing before the first answer. Only `rows`
 * are drawn; `all` serves to work out the cut, and `expand` asks for the rest.
 */
function Found({ env, box, acts, canSend }: FoundProps): ReactNode {
  const { t, locale, host } = env;
  const { answer, query, spell, picker, named, expand } = box;
  if (!answer) return null;
  const { rows, all, complete, stage, q } = answer;
  const cut = cutView(all, answer.cut, answer.more);
  // An empty list alone doesn't mean that nothing was found. Until the answer is complete, the
  // note says that files are still being read.
  const isNothing = rows.length === 0 && complete;
  return (
    <>
      <SpellNote t={t} typed={query} spell={answer.spell} {...spell} />
      {stage === 'refined' && (
        <PanelFind t={t} locale={locale} own={host.mine!} mine={answer} onPick={acts.found} />
      )}
      {rows.length > 0 && cut.closest && <CutClosest t={t} {...cut} />}
      {rows.length > 0 && answer.cueQuestion && <CueLines question={answer.cueQuestion} />}
      <ul aria-label={t('teammate.w3.summon.results')}>
        {rows.map((row) => (
          <SearchRow
            key={row.ref}
            env={env}
            row={row}
            ask={q}
            acts={acts}
            canSend={canSend}
            picker={picker}
            named={named}
          />
        ))}
      </ul>
      {cut.more > 0 && (
        <button type="button" className="sm-more" onClick={() => expand(true)}>
          {t('teammate.w3.summon.more', { n: cut.more })}
        </button>
      )}
      <p className="fo-note" role="status">
        {isNothing ? t('teammate.w3.summon.nothing') : rows.length === 0 ? t('teammate.w3.summon.reading') : ''}
      </p>
      {isNothing && canSend && <MineElsewhere t={t} />}
    </>
  );
}

/**
 * Expects `answerer.last` to be there, which the caller checks before rendering it.
 */
function Answer({ env, acts, answerer }: { env: ThreadEnv; acts: MineActs; answerer: Answerer }): ReactNode {
  const { t, host } = env;
  const { line, answer } = answerer.last!;
  const open = (ref: string): void => {
    // The answer names files by `ref` only, but opening needs the whole row. A `ref` that isn't
    // among the answer's rows does nothing.
    const row = answer.rows.find((one) => one.ref === ref);
    if (row) void acts.open(row);
  };
  return (
    <>
      <p className="fo-note" dir="auto">
        {line}
      </p>
      {answer.kind === 'none' ? (
        <p role="status">{t('teammate.mine.noAnswer')}</p>
      ) : (
        <AnswerView
          t={t}
          answer={answer}
          actions={{
            file: open,
            folder: (ref, folder) => void acts.folder(ref, folder),
            canReveal: host.mine?.revealable === true,
          }}
        />
      )}
    </>
  );
}

/** The arrows lead from the field up into the files, and between them. */
function onArrow(event: KeyboardEvent<HTMLElement>): void {
  // Any other key gives undefined here and is left to the browser. So are arrows during
  // composition, where they choose among the suggestions.
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
  const { target, currentTarget } = event;
  if (!step || event.nativeEvent.isComposing || !(target instanceof HTMLElement)) return;
  const rows = [...currentTarget.querySelectorAll<HTMLElement>('.ms-open')];
  const field = currentTarget.querySelector('input')!;
  // A button beside the file's name counts as its row, so the arrows work from there too. With no
  // row around it the target itself is looked up, which gives -1 for the field.
  const at = rows.indexOf(target.closest('li')?.querySelector<HTMLElement>('.ms-open') ?? target);
  // An arrow pressed elsewhere in the section, or with no files listed, keeps its usual effect.
  if (rows.length === 0 || (at < 0 && target !== field)) return;
  // Stops the caret or the page from moving as well. Of three rows, Down on the last looks up
  // index 3 and Up on the first index -1; neither exists, so both lead back to the field.
  event.preventDefault();
  // From the field, both lead to the first: it fits best.
  (at < 0 ? rows[0]! : (rows[at + step] ?? field)).focus();
}
