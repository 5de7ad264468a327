// Mails that couldn't be sent after their dialog had been closed. Each is there again, with the reason, when its dialog opens on the
// same page, for as long as the window lives.
export interface Mail {
  to: string;
  subject: string;
  message: string;
  attach: Attached;
}

export const ATTACHED = ['link', 'pdf', 'docx'] as const;
export type Attached = (typeof ATTACHED)[number];

/** By the route that the mail was meant for. */
export const unsentMails = new Map<string, { mail: Mail; why: string; notice: { dismiss(): void } }>();
