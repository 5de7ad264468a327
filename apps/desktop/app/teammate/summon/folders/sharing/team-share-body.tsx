// The folders that a team can ask, and those that it could: each is shared, or closed again, with one press.

import { Folder, FolderPlus, Monitor, X } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { connectionAllows } from '#shared/teammate/rules/rule-tests.ts';
import { Button, IconButton } from '../../../../core/kit/controls/button.tsx';
import { Switch } from '../../../../core/kit/controls/switch.tsx';
import { Row, Section } from '../../../../core/kit/rows/rows.tsx';
import { wordList } from '../../../../core/words/lists.ts';
import type { TeamShare } from '../../../thread/reach/use-team-share.ts';
import { capabilityMatrix } from '../browser/capabilities.ts';
import { readBrowserFacts } from '../browser/facts.ts';
import { thisDesktopOs } from '../browser/first-screen-facts.ts';
import { FolderPickHelp } from '../browser/folder-lines.tsx';
import { usePickWithHelp } from '../browser/pick-outcome.ts';
import type { Named } from '../mine/folder-rows.ts';
import { firstNames } from './first-names.ts';
import { FolderAccess } from './folder-access.tsx';
import { type OtherFolderRow, type ShareRow, sharingHome } from './sharing-home.ts';
import '../mine/my-folders.css';
import './sharing.css';
import type { TeamSwitchState } from './team-switch.ts';
import { type ShareActs, type ShareActsGiven, useShareActs } from './use-share-acts.ts';
import { useSuggestions } from './use-suggestions.ts';

/**
 * Shows a person's folders in two lists, those that can be asked for and those that could be, with
 * a button to add one more. The lists are worked out from `tm.state.folders`, and in a view of one
 * firm the second list comes from that firm's access alone. All presses go through one
 * `useShareActs` object, so the rows and the add button share a single `busy` mark and a single
 * `added` path. Changing who can ask is not done here: the row hands its path to `onWho`. The add
 * button and the choose-again help for browsers both end in the same `addFolder`.
 */
export interface TeamShareBodyProps extends ShareActsGiven {
  locale: string;
  share: TeamShare;
  teamSwitch: TeamSwitchState;
  /**
   * Looked up by id in a folder's `connectionIds`, to say which firms can already ask for a folder
   * that is offered.
   */
  firms: readonly Named[];
  /** Only what this person of the team, or this firm, can ask counts as shared. */
  forUserId?: string | null;
  /**
   * Once this is set, presses let this connection in instead of the team, the rows no longer say
   * who can ask, and their close button is gone.
   */
  forConnectionId?: string | null;
  /** Theirs. */
  forName?: string | null;
  onWho(path: string): void;
}

/**
 * Apart from two refs for the keyboard focus, the body keeps nothing of its own: what is busy or
 * just added lives in `acts`, and the rows are worked out again from the folders.
 */
export function TeamShareBody(props: TeamShareBodyProps): ReactNode {
  const { t, tm, host, locale, team, inBrowser, pickInBrowser, forUserId, forName } = props;
  // Without the default, a missing id would reach `sharingHome` as undefined rather than null.
  const { forConnectionId = null } = props;
  const { folders } = tm.state;
  const suggestions = useSuggestions(host);
  // A hook has to run on each render, so `none` fills in where there is no browser picker. It is
  // never pressed: `helped.pick` goes to the acts only if `pickInBrowser` was given, and otherwise
  // `addFolder` falls back to `tm.actions.addFolder`.
  const helped = usePickWithHelp<FolderRule>(pickInBrowser ?? none);
  // A missing name becomes an empty one, since a `Named` needs text. What counts for the acts is
  // that `firm` isn't null: this is what sends `addFolder` and `share` down the way for a
  // connection.
  const firm = forConnectionId ? { id: forConnectionId, name: forName ?? '' } : null;
  // The order matters: `firm` and the wrapped picker come after the spread, so that they win over
  // what the props hold under the same names.
  const acts = useShareActs({ ...props, firm, ...(pickInBrowser && { pickInBrowser: helped.pick }) });
  const box = useRef<HTMLDivElement>(null);
  const wasBusy = useRef(false);
  // When an act ends, its row may have moved to the other list, and the button that was pressed is
  // gone with it. The browser then leaves the focus on the body, and the keyboard would start from
  // the top of the page. The box takes it instead, which its `tabIndex` of -1 permits, but only if
  // nothing else has the focus.
  useEffect(() => {
    // The row that had the keyboard may be gone.
    if (wasBusy.current && document.activeElement === document.body)
      box.current?.focus({ preventScroll: true });
    // Set after the test, so that the test sees the state before this change. On the first render
    // it is still false, and the box doesn't take the focus merely by appearing.
    wasBusy.current = acts.busy !== null;
  }, [acts.busy]);
  const teamId = team?.id ?? null;
  const home = useMemo(
    () => sharingHome(folders, { suggestions, teamId, forUserId, forConnectionId }),
    [folders, suggestions, teamId, forUserId, forConnectionId],
  );
  // For a firm, the team's sharing doesn't matter: a folder that the team can ask for is still
  // offered if this connection isn't let in. Suggestions are left out there, as `closedTo` makes
  // rows from existing folders only.
  const others = forConnectionId ? closedTo(forConnectionId, folders) : home.notShared;
  // Those that are offered below are named there.
  const closed = home.cantSee.filter((name) => !others.some((row) => row.name === name));
  return (
    <div ref={box} className="fo-share" data-testid="team-share" tabIndex={-1}>
      {home.shared.length > 0 ? (
        <Section title={t('teammate.share.home.sharedHead')}>
          {home.shared.map((row) => (
            <SharedRow key={row.folder.path} {...props} row={row} acts={acts} />
          ))}
        </Section>
      ) : (
        <p className="fo-note">{t('teammate.share.home.nothing')}</p>
      )}
      {closed.length > 0 && forName && (
        <p className="fo-note">
          {t('teammate.share.home.cantSee', { name: forName, folders: wordList(closed, locale) })}
        </p>
      )}
      {others.length > 0 && (
        <Section title={t('teammate.share.home.otherHead')}>
          {others.map((row) => (
            <OtherRow key={row.key} {...props} row={row} acts={acts} />
          ))}
        </Section>
      )}
      <div>
        <Button
          look={folders.length > 0 ? 'outline' : 'primary'}
          busy={acts.busy === 'new'}
          testId="team-share-add"
          onClick={() => void acts.addFolder()}
        >
          <FolderPlus size={16} aria-hidden="true" />
          {t(folders.length > 0 ? 'teammate.share.home.addFolder' : 'teammate.share.none.choose')}
        </Button>
      </div>
      {inBrowser && (
        <FolderPickHelp
          t={t}
          help={helped.help}
          os={thisDesktopOs()}
          onChooseAgain={() => void acts.addFolder()}
          canDrop={capabilityMatrix(readBrowserFacts()).caps.drop.ok}
        />
      )}
    </div>
  );
}

/** The person's other folders: a firm is let into each by itself. */
function closedTo(connectionId: string, folders: readonly FolderRule[]): OtherFolderRow[] {
  // With three folders of which the connection may ask for one, two rows come out. The path serves
  // as key, and so also as the mark by which `acts.busy` finds the row. `elsewhere` stays empty,
  // so `otherWords` can name only firms here.
  return folders
    .filter((folder) => !connectionAllows(folder, connectionId))
    .map((folder) => ({ key: folder.path, name: folder.name, folder, suggestion: null, elsewhere: [] }));
}

type RowProps<Which> = TeamShareBodyProps & { row: Which; acts: ShareActs };

/**
 * `row` and `acts` are taken out first, so that the remaining `props` can be passed to `whoWords`
 * as they are.
 */
function SharedRow({ row, acts, ...props }: RowProps<ShareRow>): ReactNode {
  const { t, host, say, team, ceilingOff, canLift, forUserId, forConnectionId, onWho } = props;
  const { folder, mode, legacy } = row;
  const { path, name } = folder;
  // Whoever can't lift the team's switch could turn on nothing.
  const hasSwitch = team !== null && !legacy && (!ceilingOff || canLift || mode === 'auto');
  // The `|| undefined` leaves the attribute out. React would write a false as the text "false",
  // and a style that asks only whether `data-added` is there would match each row.
  return (
    <div className="fo-row" data-added={acts.added === path || undefined} data-path={path}>
      <Row
        face={<Folder size={20} aria-hidden="true" />}
        title={<bdi>{name}</bdi>}
        sub={whoWords(row, props)}
        control={
          <>
            <Button onClick={() => onWho(path)} aria-label={t('teammate.folders.changeOf', { folder: name })}>
              {t('teammate.folders.change')}
            </Button>
            {/* Where one person is looked at, it would close it to all others, too. */}
            {team && !forUserId && !forConnectionId && (
              <IconButton
                label={t('teammate.share.home.close', { folder: name, team: team.name })}
                busy={acts.busy === `close:${path}`}
                testId="team-share-close"
                onClick={() => void acts.close(folder)}
              >
                <X size={16} aria-hidden="true" />
              </IconButton>
            )}
          </>
        }
      />
      <FolderAccess folder={folder} host={host} say={say} />
      {hasSwitch && (
        <div className="fo-auto">
          <span>{t('teammate.share.home.auto')}</span>
          <Switch
            isOn={mode === 'auto'}
            label={t('teammate.share.home.autoOf', { folder: name })}
            disabled={acts.busy !== null}
            onChange={(on) => void acts.setAuto(folder, on)}
          />
        </div>
      )}
      {hasSwitch && <p className="fo-note">{t('teammate.share.home.aboutPeople')}</p>}
    </div>
  );
}

function OtherRow({ row, acts, ...props }: RowProps<OtherFolderRow>): ReactNode {
  const { t, team, forConnectionId, forName } = props;
  const { key, name, suggestion } = row;
  // May be null or undefined, and then the button has no label of its own and is read by its
  // visible text.
  const to = forConnectionId ? forName : team?.name;
  const Icon = suggestion ? Monitor : Folder;
  const id = `fo-${key}`;
  return (
    <Row
      face={<Icon size={20} aria-hidden="true" />}
      title={<bdi id={id}>{name}</bdi>}
      sub={otherWords(row, props)}
      control={
        <Button
          look="outline"
          disabled={acts.busy === key}
          aria-label={to ? t('teammate.share.home.shareWith', { team: to }) : undefined}
          aria-describedby={id}
          onClick={() => void acts.share(row)}
        >
          {t('teammate.share.home.share')}
        </Button>
      }
    />
  );
}

/**
 * The order of the cases is the rule: a firm's view says nothing, no team means only the person,
 * and `legacy` is tested before `who`, so such a folder is told as open to every team whatever
 * `who` holds.
 */
function whoWords({ who, legacy }: ShareRow, props: TeamShareBodyProps): string {
  const { t, team, locale, tm, forConnectionId } = props;
  if (forConnectionId) return '';
  if (!team) return t('teammate.share.home.onlyYou');
  if (legacy) return t('teammate.share.home.everyTeam');
  if (who === 'everyone') return t('teammate.share.home.everyone', { team: team.name });
  // Here `who` can only be the form with `people`. If no names come back for them, the line falls
  // back to the words for nobody instead of an empty list.
  const names = firstNames(who.people, tm.state.people);
  return names.length > 0
    ? t('teammate.share.team.only', { names: wordList(names, locale) })
    : t('teammate.share.who.sumNone');
}

/**
 * A suggestion is answered first, as it has no sharing to tell of. Otherwise teams and firms go
 * into one list: two teams and one firm give three names in one sentence, and no names give an
 * empty line.
 */
function otherWords(row: OtherFolderRow, { t, locale, share, firms }: TeamShareBodyProps): string {
  const { suggestion, folder, elsewhere } = row;
  if (suggestion) return t('teammate.share.home.found');
  // `folder` can be null and `connectionIds` absent. Both make the test undefined, so no firm is
  // kept.
  const firmNames = firms.filter(({ id }) => folder?.connectionIds?.includes(id)).map(({ name }) => name);
  // Names that are empty or missing are dropped, so that the list has no gaps.
  const names = [...elsewhere.map(share.teamNameOf), ...firmNames].filter(Boolean);
  return names.length > 0 ? t('teammate.share.home.canAskThere', { teams: wordList(names, locale) }) : '';
}

/**
 * Stands outside the component so that it is the same function on each render. Null means that no
 * folder was picked.
 */
const none = async () => null;
