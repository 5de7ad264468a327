// Somebody of a team or firm asks with which the person shares no folder: they let them ask some, or say not now.
import { Folder } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { isUndecided, type ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { FolderSuggestion } from '#shared/teammate/records/folder-rule.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { wordList } from '../../../core/words/lists.ts';
import { untilRead } from '../computers/until-read.ts';
import type { DockProps, LookAgain } from '../docks/pieces/dock-props.ts';
import { ElsewhereDoor, useElsewhere } from '../docks/pieces/elsewhere.tsx';
import { SendFailed } from '../docks/pieces/send-failed.tsx';
import { Shell } from '../docks/pieces/shell.tsx';
import { useDecision } from '../docks/pieces/use-decision.ts';
import { firstOf } from '../people/names.ts';
import { sharedElsewhere } from '../reach/team-reach.ts';
import { useTeamShare } from '../reach/use-team-share.ts';
import { dockRows } from '../view-model/verdict.ts';
import './candidates.css';
import { type NoneMode, noneDockCta, noneShared, type OfferedFolder } from './none-shared.ts';

/**
 * Everything the dock and its inner view need is passed through as it came, except `otherwise`,
 * which only the outer component draws.
 */
export interface NoneSharedDockProps extends DockProps {
  /**
   * Compared by identity below: a new offer object makes the dock forget the mode it had
   * remembered and start over.
   */
  offer: OfferPlaintext;
  again: LookAgain;
  /** Drawn where something is shared for this ask. */
  otherwise: ReactNode;
}

/** Stays until the computer has looked through what was shared here. What is shared elsewhere meanwhile is looked through, too. */
export function NoneSharedDock({ otherwise, ...props }: NoneSharedDockProps): ReactNode {
  // The mode is worked out anew on each render, so it turns null as soon as a fitting folder is
  // shared, wherever that happened.
  const { r, env, offer, again } = props;
  // Another computer may have found something.
  const mode = dockRows(offer).length ? null : noneShared(r, env.tm.state, env.host.caps);
  // Remembers the offer and the first mode found for it. Without this, a mode of null couldn't be
  // told apart: either something was shared since, or nothing was ever missing.
  const [first, setFirst] = useState({ offer, mode, isSharing: false });
  const isSame = first.offer === offer && first.mode !== null;
  // Set while rendering, so React renders again at once with the new state. It can't loop, as
  // `isSame` holds from then on for this offer.
  if (mode && !isSame) setFirst({ offer, mode, isSharing: false });
  // True only if the mode was once set for this very offer, is null now, and the change didn't
  // begin in this dock.
  const isSharedElsewhere = isSame && !mode && !first.isSharing;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for what was shared.
  useEffect(() => {
    // The look waits until the computer has read the folders. If the dock goes or the flag falls
    // back meanwhile, `isLeft` stops it.
    if (!isSharedElsewhere) return;
    let isLeft = false;
    void untilRead(env.host).then(() => !isLeft && again.lookAgain());
    return () => {
      isLeft = true;
    };
  }, [isSharedElsewhere]);
  useLookForOthers(props, mode !== null);
  // While the person shares from here, the first mode keeps the dock standing, although the
  // current mode may already be null. After a success `isSharing` stays true, so the closing words
  // remain until a new offer comes.
  const shown = isSame && first.isSharing ? first.mode : mode;
  const onShare = (isSharing: boolean): void => setFirst({ ...first, isSharing });
  return shown ? <LetThemAsk {...props} mode={shown} onShare={onShare} /> : otherwise;
}

/** What is shared for one ask may answer those behind it, too: each would say that nothing fits, though nobody has looked there. */
function useLookForOthers({ r, env: { host, tm } }: DockProps, isNoneShared: boolean): void {
  // A ref and not state: writing it must not cause a render, because the effect below runs after
  // each one.
  const unanswered = useRef<readonly ReceivedAsk[]>([]);
  // Has no dependency list on purpose: as long as nothing is shared, each render renews the list,
  // so it holds the asks as they stood just before the change.
  useEffect(() => {
    const hasNone = (ask: ReceivedAsk): boolean => noneShared(ask, tm.state, host.caps) !== null;
    if (isNoneShared) {
      // The dock's own ask is left out, since the dock looks again for that one itself.
      unanswered.current = tm.state.received.filter(
        (ask) => ask.target.id !== r.target.id && isUndecided(ask.target) && hasNone(ask),
      );
      return;
    }
    // Asks that still have no fitting folder are dropped. Emptying the ref right after makes sure
    // that the next render doesn't send the same looks again.
    const answerable = unanswered.current.filter((ask) => !hasNone(ask));
    unanswered.current = [];
    // With `allSettled`, one look that fails doesn't hide the outcome of the others. No cleanup is
    // returned, as the next render would otherwise cancel the wait.
    if (answerable.length)
      void untilRead(host).then(() => Promise.allSettled(answerable.map((ask) => host.lookAgain(ask))));
  });
}

/**
 * Goes from pick to busy to done, and back to pick on a failure. The label keeps the folder names
 * as they were when shared, because the offered list may change afterwards.
 */
type Phase = { is: 'pick' | 'busy' } | { is: 'done'; label: string };

interface LetThemAskProps extends Omit<NoneSharedDockProps, 'otherwise'> {
  /**
   * May be the remembered mode, not the current one, while the person is sharing.
   */
  mode: NoneMode;
  /** Called as it begins, and with false once it has failed. */
  onShare(isSharing: boolean): void;
}

function LetThemAsk(props: LetThemAskProps): ReactNode {
  const { r, env, again, isNew, mode, onShare } = props;
  const { t, locale, tm, host, say, openSheet } = env;
  const labelId = useId();
  const share = useTeamShare(tm, host);
  const folders = useOfferedFolders(props);
  const [picked, setPicked] = useState<readonly string[]>([]);
  const [phase, setPhase] = useState<Phase>({ is: 'pick' });
  const { decide, isBusy, leaving } = useDecision(props);
  const elsewhere = useElsewhere(props);
  const name = firstOf(r.requester.displayName);
  // The firm's name goes first, then the name that came with the ask, and only then what this
  // device knows of the workspace.
  const team = r.connection?.firmName ?? r.workspaceName ?? share.teamNameOf(r.workspaceId);
  // Follows the order of the offered folders, not the order of picking. A picked path that is no
  // longer offered drops out.
  const chosen = folders.filter(({ path }) => picked.includes(path));
  // With mode "setup", one chosen folder gives a label with its name, two give a label with the
  // count 2. With no folder to offer, the button opens the sheet instead.
  const cta = phase.is === 'done' ? null : noneDockCta(mode, chosen, folders.length > 0);
  // A button that opens the sheet needs no picked folder; the other kind waits for at least one.
  const canGo = cta?.opensSheet || chosen.length > 0;

  async function letThemAsk(): Promise<void> {
    if (cta?.opensSheet) return openSheet(mode === 'firm' ? 'share-theirs' : 'share');
    if (!chosen.length || phase.is !== 'pick') return;
    setPhase({ is: 'busy' });
    // Must come before the first share. Otherwise the outer dock would take the new folder for one
    // shared elsewhere, replace this view and look again on its own.
    onShare(true);
    try {
      // One after the other: if the second of three fails, the first stays shared and the third
      // isn't tried.
      for (const { kind, path } of chosen) {
        if (kind === 'elsewhere') await share.addToTeam(path, r.workspaceId);
        else await host.shareSuggestedFolder?.(path, { workspaceIds: [r.workspaceId] });
      }
      // New folders were shared through the host directly, so the model is refreshed before the
      // outcome is shown.
      if (chosen.some(({ kind }) => kind === 'new')) await tm.actions.refresh();
      const names = chosen.map((folder) => folder.name);
      // Shown before the wait, so the person sees the outcome while the computer is still reading.
      setPhase({ is: 'done', label: wordList(names, locale) });
      // The look has to come after the reading, or it would search folders whose contents aren't
      // there yet. A failure in either step ends in the same catch.
      await untilRead(host, picked);
      await again.lookAgain();
    } catch (failure) {
      const code = errCode(failure);
      // Only the code, the number of folders and the mode are logged, not names or paths.
      log.warn('[share-none] let the team ask failed', { code, folders: chosen.length, mode });
      // An older program on the computer: the sheet can do it.
      if (code === 'NO_SUCH_METHOD') openSheet('share');
      else say(t('teammate.share.none.failed'));
      // The picked folders are kept, so the person can press the button again without choosing
      // anew.
      setPhase({ is: 'pick' });
      onShare(false);
    }
  }

  const notNow = (): Promise<void> =>
    decide({
      decision: 'not-here',
      tell: () => tm.actions.decide(r, 'not-here'),
      log: '[share-none] not now failed',
    });

  // Builds on the latest list, so two quick clicks don't overwrite each other. Clicking
  // "/home/Plans" twice leads from an empty list back to an empty one.
  const toggle = (path: string): void =>
    setPicked((now) => (now.includes(path) ? now.filter((one) => one !== path) : [...now, path]));

  const titleKey = phase.is === 'done' ? 'teammate.share.none.titleDone' : TITLES[mode];
  // Stands below all hooks, as React needs the same hooks in each render, whether or not the card
  // takes the dock's place.
  if (elsewhere.card) return elsewhere.card;
  return (
    <Shell
      isNew={isNew}
      leaving={leaving}
      labelId={labelId}
      target={r.target.id}
      phase={again.phase}
      foot={
        <>
          <Button disabled={isBusy || phase.is === 'busy'} onClick={() => void notNow()}>
            {t('teammate.share.none.notNow')}
          </Button>
          {cta && (
            <Button
              look="primary"
              busy={phase.is === 'busy'}
              disabled={isBusy || !canGo}
              testId="teammate-let-ask"
              onClick={() => void letThemAsk()}
            >
              {canGo ? t(cta.key, { team, ...cta.vars }) : t('teammate.share.none.pickFirst')}
            </Button>
          )}
        </>
      }
    >
      {phase.is === 'pick' && <SendFailed r={r} env={env} />}
      <h2 id={labelId}>{t(titleKey, { name, team })}</h2>
      {phase.is === 'done' ? (
        <p className="tt-lede" role="status">
          {t(mode === 'setup' ? 'teammate.share.none.doneSetup' : 'teammate.share.none.done', {
            name,
            folders: phase.label,
          })}
        </p>
      ) : (
        <>
          <p className="tt-lede">{t(LEDES[mode], { name, team })}</p>
          {cta && mode !== 'firm' && (
            <div className="tc-folders" role="group" aria-labelledby={labelId}>
              {folders.map(({ path, name: folder }) => (
                <Chip
                  key={path}
                  isChosen={picked.includes(path)}
                  disabled={phase.is === 'busy'}
                  onClick={() => toggle(path)}
                >
                  <Folder size={16} aria-hidden="true" />
                  <bdi>{folder}</bdi>
                </Chip>
              ))}
            </div>
          )}
          {elsewhere.open && phase.is === 'pick' && (
            <ElsewhereDoor onOpen={elsewhere.open}>{t('teammate.thread.lookOnce')}</ElsewhereDoor>
          )}
        </>
      )}
    </Shell>
  );
}

/**
 * Typed by mode, so a new mode doesn't compile until it has a title here and a lede below.
 */
const TITLES: Readonly<Record<NoneMode, string>> = {
  setup: 'teammate.share.none.title',
  elsewhere: 'teammate.share.none.titleHere',
  team: 'teammate.share.none.title',
  firm: 'teammate.share.none.titleFirm',
};

const LEDES: Readonly<Record<NoneMode, string>> = {
  setup: 'teammate.share.none.ledeSetup',
  elsewhere: 'teammate.share.none.ledeElsewhere',
  team: 'teammate.share.none.lede',
  firm: 'teammate.share.none.ledeFirm',
};

/** Those that other teams can ask, then those that the computer suggests. */
function useOfferedFolders({ r, env: { host, tm } }: Pick<DockProps, 'r' | 'env'>): OfferedFolder[] {
  const [suggested, setSuggested] = useState<readonly FolderSuggestion[]>([]);
  useEffect(() => {
    // Without a way to share a suggestion, none is fetched, and only folders that other teams can
    // ask are offered.
    if (!host.shareSuggestedFolder) return;
    let isLeft = false;
    host.suggestFolders?.().then(
      (found) => {
        // An answer that comes after the dock has gone, or after the host has changed, is dropped.
        // A failure is only logged and leaves the other folders on offer.
        if (!isLeft) setSuggested(found);
      },
      (error) => log.warn('[share-none] no suggestions', { code: errCode(error) }),
    );
    return () => {
      isLeft = true;
    };
  }, [host]);
  const elsewhere = sharedElsewhere(tm.state.folders, r.workspaceId);
  // A path may stand in both lists. If "/home/Plans" is open to another team and also suggested,
  // it appears once, as "elsewhere". Paths must be unique, as they serve as the React key and as
  // the mark of what is picked.
  const known = new Set(elsewhere.map(({ path }) => path));
  return [
    ...elsewhere.map(({ path, name }) => ({ kind: 'elsewhere' as const, path, name })),
    ...suggested
      .filter(({ path }) => !known.has(path))
      .map(({ path, name }) => ({ kind: 'new' as const, path, name })),
  ];
}

/**
 * May stand at the end, since it is read only when the functions above run, after the module has
 * loaded.
 */
const log = createLogger('teammate');
