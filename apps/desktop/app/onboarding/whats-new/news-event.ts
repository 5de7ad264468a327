// What is counted of the news: which announcement, and how far people have looked.

export interface WhatsNewEvent {
  action: 'shown' | 'try_it' | 'close';
  announcementId: string;
  card?: string;
  /** Of the card, among those that were shown. */
  index?: number;
  /** How it was closed. */
  method?: string;
  /** What "Try it" has led to. */
  step?: string;
  /** The last card that was looked at. */
  reached?: number;
}

/** The properties of the event "whats_new". */
export function whatsNewEventProps(event: WhatsNewEvent): Record<string, string | number> {
  const { action, announcementId, card, index, method, step, reached } = event;
  return {
    action,
    announcement: announcementId,
    ...(card && { card }),
    ...(typeof index === 'number' && { index }),
    ...(method && { method }),
    ...(step && { step }),
    ...(typeof reached === 'number' && { reached }),
  };
}
