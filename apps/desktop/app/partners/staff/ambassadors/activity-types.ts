/*
 * Gives each ActivityType the label that staff see; with Record a type that lacks a label doesn't
 * compile.
 */
import type { ActivityType } from '#shared/service/partners/ambassadors.ts';

export const TYPE_LABEL: Readonly<Record<ActivityType, string>> = {
  GROUP: 'User group',
  EVENT: 'Event',
  WORKSHOP: 'Workshop',
  MENTOR: 'Mentoring',
  TRANSLATE: 'Translation',
  TEMPLATE: 'Template',
  VIDEO: 'Video',
  SOCIAL: 'Social',
  WRITTEN: 'Written',
  REVIEW: 'Review',
  FEEDBACK: 'Feedback',
};
