// Whether files may go to a team without a question. Nothing does unless somebody picks the folders for it.

import { Hand, Zap } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { type GrantsMade, onboardSendMadeAfter, onboardSendPlan } from '#shared/teammate/rules/onboard-plan.ts';
import { grantedTeams } from '#shared/teammate/rules/rule-tests.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { FIRST_GRANTS_KEY } from '../../../../core/session/kept-of-person.ts';
import { wordList } from '../../../../core/words/lists.ts';
import { quietStorage } from '../../../model/stores/quiet-storage.ts';
import { useTeamSwitch } from '../../../summon/folders/sharing/team-switch.ts';
import { SendingPicture } from '../../pictures/scenes.tsx';
import { ChoiceCard } from '../choice-card.tsx';
import { PlaceRow } from '../choose/place-row.tsx';
import { StepFoot, StepPage, type StepProps } from '../step-page.tsx';
import { pickableFolders, type SendingChoice, sendingNote } from './sending-plan.ts';

const log = createLogger('tm-onboard');

/** Whoever comes back to the step, also on another day, finds what they have allowed there, and can take it back. */
const kept = quietStorage(FIRST_GRANTS_KEY);

function grantsMade(): GrantsMade {
  try {
    const stored: object = Object(JSON.parse(kept.get() ?? '{}'));
    return Object.fromEntries(Object.entries(stored).filter(([, teams]) => Array.isArray(teams)));
  } catch {
    return {};
  }
}

export function SendingStep({ env, t, end }: StepProps): ReactNode {
  const { tm, host, locale } = env;
  const { folders, workspaces } = tm.state;
  const teamSwitch = useTeamSwitch(tm, host);
  const [made, setMade] = useState(grantsMade);
  const [picked, setPicked] = useState<readonly string[]>(() =>
    folders.filter((folder) => folder.path in made && grantedTeams(folder).length > 0).map(({ path }) => path),
  );
  const [choice, setChoice] = useState<SendingChoice>(picked.length > 0 ? 'auto' : 'ask');
  const [isBusy, setBusy] = useState(false);
  const [isFailed, setFailed] = useState(false);

  const teams = workspaces.map(({ canChangeSettings, ...team }) => ({
    ...team,
    canChange: canChangeSettings === true,
  }));
  const pickable = pickableFolders(folders, teams);
  const plan = onboardSendPlan(folders, choice, teams, picked, made);
  const note = sendingNote(choice, plan, pickable, teams);
  const awaitsPick = choice === 'auto' && pickable.length > 0 && picked.length === 0;

  async function goOn(): Promise<void> {
    if (isBusy || awaitsPick) return;
    setBusy(true);
    setFailed(false);
    try {
      for (const id of plan.allowTeams) await teamSwitch.allow?.(id);
      let now = made;
      for (const change of plan.folders) {
        const { path, autoTeams, mode } = change;
        await tm.actions.updateFolder(path, { autoTeams, ...(mode && { mode }) });
        // Each at once: after a failure, "ask me first" still takes back what was granted, also where nothing can be stored.
        now = onboardSendMadeAfter(now, { folders: [change] }, folders);
        kept.set(JSON.stringify(now));
        setMade(now);
      }
      const { length: waiting } = plan.waitingTeams;
      const counts = {
        folders: plan.folders.length,
        picked: picked.length,
        allowed: plan.allowTeams.length,
        waiting,
      };
      log.info('[tm-onboard] sending chosen', { choice, ...counts });
      end();
    } catch (error) {
      const { name, status } = Object(error) as { name?: string; status?: number };
      log.warn('[tm-onboard] sending not applied', { choice, name, status });
      setFailed(true);
    } finally {
      setBusy(false);
    }
  }

  return (
    <>
      <StepPage
        picture={<SendingPicture auto={choice === 'auto'} />}
        title={t('tmo.sending.title')}
        line={t('tmo.sending.aboutPeople')}
      >
        <div className="tmo-choices" role="radiogroup" aria-label={t('tmo.sending.title')}>
          <ChoiceCard
            name="tmo-sending"
            Icon={Hand}
            title={t('tmo.sending.ask')}
            line={t('tmo.sending.askLine')}
            isOn={choice === 'ask'}
            onChoose={() => setChoice('ask')}
          />
          <ChoiceCard
            name="tmo-sending"
            Icon={Zap}
            title={t('tmo.sending.auto')}
            line={t('tmo.sending.autoLine')}
            isOn={choice === 'auto'}
            onChoose={() => setChoice('auto')}
          />
        </div>
        {choice === 'auto' && pickable.length > 0 && (
          <ul className="tmo-rows" aria-label={t('tmo.sending.pick')}>
            {pickable.map(({ path, name, teams: to }) => (
              <PlaceRow
                key={path}
                name={name}
                sub={t('tmo.sending.to', { teams: wordList(to, locale) })}
                isOn={picked.includes(path)}
                disabled={isBusy}
                onToggle={() =>
                  setPicked((now) => (now.includes(path) ? now.filter((one) => one !== path) : [...now, path]))
                }
              />
            ))}
          </ul>
        )}
        {note && <p role="status">{t(`tmo.sending.note.${note.kind}`, { team: note.team ?? '' })}</p>}
        {isFailed && (
          <p className="tmo-problem" role="alert">
            {t('tmo.sending.failed')}
          </p>
        )}
      </StepPage>
      <StepFoot
        go={t('tmo.continue')}
        busy={isBusy}
        disabled={awaitsPick}
        onGo={() => void goOn()}
        note={awaitsPick ? t('tmo.sending.pick') : undefined}
      />
    </>
  );
}
