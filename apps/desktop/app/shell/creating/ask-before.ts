// Between a request and its run: what has to be asked is asked first, and whoever waits gets the answers.
import { pushCreateFlowStep } from '../../core/address/create-session-address.ts';
import { keepStreamRequest, recallStreamRequest } from '../../create/composer/request-recall.ts';
import type { IntakeResult } from '../../generation/intake/intake-overlay.tsx';
import { releaseIdleChatRun } from './chat-door.ts';
import type { AiFolderRequest } from './create-panel.ts';
import { ensureCreateSession } from './create-session.ts';
import { cancelIntake, endCreateFlow } from './end-create-flow.ts';
import { type Intake, intake, setIntake } from './flow/intake.ts';

/** Whoever waits for the answers of the intake that is open. */
let waiting: ((result: IntakeResult | null) => void) | null = null;

/** Null when the person has left the questions. */
export function askBeforeBuild(about: AiFolderRequest, prompt: string): Promise<IntakeResult | null> {
  const { folderPath: path, changesFolder, visualFormat = null } = about;
  return ask({
    prompt,
    visualFormat,
    agentContext: changesFolder ? { kind: 'folder-edit', path, aiPrompt: prompt, visualFormat } : null,
  });
}

/** The same for a change of one page. */
export function askBeforeChange(path: string, prompt: string): Promise<IntakeResult | null> {
  return ask({ prompt, agentContext: { kind: 'file-agent', path, aiPrompt: prompt, tryScope: true } });
}

function ask(about: Partial<Intake>): Promise<IntakeResult | null> {
  // As long as a conversation has a build, all questions are shown there, where nobody looks for these.
  releaseIdleChatRun('panel');
  waiting?.(null);
  return new Promise((resolve) => {
    // Back closes the questions, too.
    const end = intake.subscribe(() => {
      if (intake.get().prompt !== null) return;
      settle(null);
      endCreateFlow({ reason: 'cancel', cancelled: true });
    });
    const settle = (result: IntakeResult | null): void => {
      end();
      waiting = null;
      resolve(result);
    };
    waiting = settle;
    // After a reload the composer has it, too, unless another request waits there.
    if (!about.agentContext && about.prompt && !recallStreamRequest())
      keepStreamRequest({ text: about.prompt });
    // Back leads to where it was asked for. A change of the open page is begun without leaving it.
    if (about.agentContext?.kind !== 'file-agent')
      pushCreateFlowStep('ai-intake', ensureCreateSession({ seed: 'panel' }));
    setIntake(about);
  });
}

/** False when nobody waits for them. */
export function giveAnswers(result: IntakeResult): boolean {
  const settle = waiting;
  settle?.(result);
  return settle !== null;
}

export function onIntakeCancel(): void {
  waiting?.(null);
  cancelIntake();
}
