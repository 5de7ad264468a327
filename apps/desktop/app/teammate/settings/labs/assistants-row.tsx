// Other programs with an AI of their own may search the person's files, once they were connected.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import type { AssistantsHost, AssistantsState } from '../../hosts/teammate-host.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow, SwitchRow } from '../you/setting-row.tsx';
import { labsLine } from './labs-line.ts';

/**
 * Lets a person switch on access for outside assistants, connect one and disconnect it again. The
 * host's state is read once for a start, and every action answers with the new state, which then
 * takes the place of the first reading. The list and the row for connecting appear only while the
 * switch is on.
 */
export interface AssistantsRowProps extends Pick<StepContext, 't' | 'say'> {
  assistants: AssistantsHost;
}

export function AssistantsRow({ t, say, assistants }: AssistantsRowProps): ReactNode {
  const read = useAnswer('labs', 'assistants', assistants.state, '');
  // Null until something was changed here.
  const [changed, setChanged] = useState<AssistantsState | null>(null);
  const failed = t('teammate.settings.saveFailed');
  // Connecting and disconnecting share this one action, so the connect button shows as busy during
  // either.
  const change = useAction(
    'labs',
    async (act: () => Promise<AssistantsState>) => setChanged(await act()),
    failed,
    {
      inNotice: true,
    },
  );
  // The answer to the latest change wins over the first reading, so the rows follow without
  // reading again.
  const state = changed ?? read.answer;
  // Draws nothing while the state is still unread, and nothing where the feature isn't available.
  if (!state?.available) return null;
  return (
    <>
      <SwitchRow
        title={t('teammate.labs.assistants')}
        sub={labsLine(t, t('teammate.labs.assistantsLine'))}
        act="labs-assistants"
        isOn={state.on}
        onChange={async (on) => setChanged(await assistants.set(on))}
        onFailure={() => say(failed)}
      />
      {state.on &&
        state.assistants.map(({ id, name }) => (
          <SettingRow
            key={id}
            title={<bdi>{name}</bdi>}
            control={
              <Button onClick={() => void change.run(() => assistants.disconnect(id))}>
                {t('teammate.labs.assistantsRemove')}
              </Button>
            }
          />
        ))}
      {state.on && (
        <SettingRow
          title={t(state.ready ? 'teammate.labs.assistantsAdd' : 'teammate.labs.assistantsWait')}
          control={
            state.ready && (
              <Button look="outline" busy={change.isBusy} onClick={() => void change.run(assistants.connect)}>
                {t('teammate.labs.assistantsConnect')}
              </Button>
            )
          }
        />
      )}
    </>
  );
}
