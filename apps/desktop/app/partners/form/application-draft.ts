// What somebody has typed into an application and not sent.
import { unsentDrafts } from '../../core/form/unsent-drafts.ts';
import { useStore } from '../../core/store.ts';

const NOTHING = {};
const applications = unsentDrafts<object>('applications');

/** Of which person, and after which application. Each one begins anew. */
export interface Applicant {
  personId?: string;
  application: { createdAt: string } | null;
}

export interface ApplicationTyped<Draft> {
  typed: Partial<Draft>;
  onTyped(part: Partial<Draft>): void;
  /** It has arrived. */
  forget(): void;
}

export function useApplicationDraft<Draft extends object>(
  programme: string,
  me: Applicant | undefined,
): ApplicationTyped<Draft> {
  const key = me?.personId ? [programme, me.personId, me.application?.createdAt].join(' ') : '';
  return {
    typed: useStore(applications, (all) => all[key]) ?? NOTHING,
    onTyped: (part) => applications.update((all) => ({ ...all, [key]: { ...all[key], ...part } })),
    forget: () => applications.update(({ [key]: sent, ...others }) => others),
  };
}
