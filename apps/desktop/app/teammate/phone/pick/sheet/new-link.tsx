// What a new photo link shows and allows, before it is made.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { LINK_LIMITS } from '#shared/crypto/link/link-key.ts';
import { PICK_LIMITS } from '#shared/crypto/link/pick-card.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Switch } from '../../../../core/kit/controls/switch.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { PickPhase } from '../make-link.ts';
import type { PickDeps, PickSender } from '../pick-deps.ts';
import type { PickSource } from '../sources.ts';
import { LeftOut } from './left-out.tsx';
import { PickStrip } from './pick-strip.tsx';
import { canResume, type LinkMaking, type LinkWishes } from './use-make-link.ts';

export interface NewLinkProps {
  sources: readonly PickSource[];
  title: string;
  making: LinkMaking;
  deps: PickDeps;
  /** Hears what the person calls it. */
  onTitle: ((title: string) => void) | undefined;
  /** Chooses other files. */
  onAgain: (() => void) | null;
}

/**
 * Gathers the wishes and hands them to "making", which does the work and tells its step back.
 * While that runs, the fields and choices are locked, so that what is shown stays what was asked
 * for. After a failure the form is open again with all wishes kept, and the same button tries once
 * more.
 */
export function NewLink({ sources, title, making, deps, onTitle, onAgain }: NewLinkProps): ReactNode {
  const { t, locale } = useTranslation();
  // The title given from outside is only the first value; a later change of it doesn't overwrite
  // what was typed.
  const [wishes, setWishes] = useState<LinkWishes>({ title, decides: true, join: false });
  // Null until the answer is there; the choice to join is shown only after that, and only to a
  // sender with a team.
  const [sender, setSender] = useState<PickSender | null>(null);
  useEffect(() => {
    // An answer that comes after the form has gone, or for earlier deps, is dropped.
    let isCurrent = true;
    void deps.me().then((me) => isCurrent && setSender(me));
    return () => {
      isCurrent = false;
    };
  }, [deps]);
  // Worked out again only when the files or deps change, not with each letter of the title. Where
  // it is false, a note takes the place of the choice to decide.
  const isResumable = useMemo(() => canResume(sources, deps), [sources, deps]);
  // Only names files and doesn't hold back the link. A file of exactly the limit still fits, and
  // one whose size isn't known counts as 0 and so is never named.
  const tooBig = sources.filter(({ size = 0 }) => size > LINK_LIMITS.fileBytesMax);
  // Unlike a file that is too big, this blocks the button: the person has to choose fewer.
  const isTooMany = sources.length > LINK_LIMITS.photosMax;
  const isMaking = making.step === 'making';
  // Merges into the newest state, so two changes in quick succession don't undo each other.
  const wish = (news: Partial<LinkWishes>) => setWishes((now) => ({ ...now, ...news }));
  const count = sources.length.toLocaleString(locale);
  return (
    <form
      className="tt-pick-new"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        // Pressing early is fine: if the sender isn't known yet, the promise is handed over in
        // place of the answer.
        void making.make(wishes, sender ?? deps.me());
      }}
    >
      <PickStrip sources={sources} />
      <p className="tt-pick-count">
        {t(sources.length === 1 ? 'teammate.pickLink.count_one' : 'teammate.pickLink.count', { n: count })}
        {onAgain && !isMaking && <Button onClick={onAgain}>{t('teammate.pickLink.others')}</Button>}
      </p>
      {isTooMany && (
        <p role="alert" className="ds-problem">
          {t('teammate.pickLink.tooMany', { n: LINK_LIMITS.photosMax })}
        </p>
      )}
      <LeftOut names={tooBig.map(({ name = '' }) => name)} />
      <div className="qd-field">
        <label htmlFor="photo-link-title">{t('teammate.pickLink.name')}</label>
        <input
          id="photo-link-title"
          className="ds-field"
          dir="auto"
          autoComplete="off"
          maxLength={PICK_LIMITS.titleMax}
          placeholder={t('teammate.pickLink.namePlaceholder')}
          value={wishes.title}
          disabled={isMaking}
          onChange={({ target }) => {
            wish({ title: target.value });
            // The form keeps its own copy of the title; whoever opened it hears each change too,
            // if it wants to.
            onTitle?.(target.value);
          }}
        />
      </div>
      {isResumable ? (
        <Choice
          label={t('teammate.pickLink.decide')}
          sub={t(wishes.decides ? 'teammate.pickLink.decideSub' : 'teammate.pickLink.decideNot')}
          isOn={wishes.decides}
          disabled={isMaking}
          onChange={(decides) => wish({ decides })}
        />
      ) : (
        <p className="tt-pick-note">{t('teammate.pickLink.atOnce')}</p>
      )}
      {sender?.team && (
        <Choice
          label={t('teammate.pickLink.join', { team: sender.team.name })}
          isOn={wishes.join}
          disabled={isMaking}
          onChange={(join) => wish({ join })}
        />
      )}
      <div className="tt-pick-make">
        <p role="status">{isMaking && phaseWords(making.phase)}</p>
        {making.step === 'failed' && (
          <p role="alert" className="ds-problem">
            {t('teammate.pickLink.failed')}
          </p>
        )}
        <Button type="submit" look="primary" busy={isMaking} disabled={isTooMany} testId="photo-link-make">
          {t(making.step === 'failed' ? 'teammate.pickLink.again' : 'teammate.pickLink.make')}
        </Button>
      </div>
    </form>
  );

  // Only the previews are counted, for instance 3 of 12. Before the first phase, and in every
  // other one, the general words for sending are shown. As a declared function it can be used
  // above, though it stands after the return.
  function phaseWords(phase: PickPhase | null): string {
    if (phase?.step !== 'previews') return t('teammate.pickLink.sending');
    const [done, of] = [phase.done, phase.of].map((n) => n.toLocaleString(locale));
    return t('teammate.pickLink.sealing', { done, of });
  }
}

interface ChoiceProps {
  label: string;
  sub?: string;
  isOn: boolean;
  disabled: boolean;
  onChange(isOn: boolean): void;
}

/**
 * The label is given twice: as visible words, and to the switch itself, which isn't tied to the
 * text beside it.
 */
function Choice({ label, sub, isOn, disabled, onChange }: ChoiceProps): ReactNode {
  return (
    <div className="tt-pick-choice">
      <span>
        <span dir="auto">{label}</span>
        {sub && <small>{sub}</small>}
      </span>
      <Switch label={label} isOn={isOn} disabled={disabled} onChange={onChange} />
    </div>
  );
}
