// Mails that couldn't be sent after their dialog had been closed. Each is there again, with the reason, when its dialog opens on the
// same page, for as long as the window lives.
import { signOutBeganAt } from '../../../core/session/session.ts';

export interface Mail {
  to: string;
  subject: string;
  message: string;
  attach: Attached;
}

export const ATTACHED = ['link', 'pdf', 'docx'] as const;
export type Attached = (typeof ATTACHED)[number];

export interface UnsentMail {
  /** Names its page, and whom it is for. */
  route: string;
  mail: Mail;
  why: string;
  notice: { dismiss(): void };
}

/** The one that is wanted next comes last. */
export const unsentMails = new Set<UnsentMail>();

// Whoever comes after the person reads nothing of theirs.
signOutBeganAt.subscribe(() => {
  for (const { notice } of unsentMails) notice.dismiss();
});
