// In place of a step about somebody who isn't in the team any more.
import type { StepContext, StepRecord } from '../stack/step-context.ts';

export function goneStep({ t, sa }: StepContext): StepRecord {
  // They may only not have been read yet, as after a reload.
  if (!sa.people && sa.available !== false) return { title: '', body: <p aria-busy="true" /> };
  return { title: t('teammateStandalone.err.gone'), body: <p>{t('teammateStandalone.people.mayHaveLeft')}</p> };
}
