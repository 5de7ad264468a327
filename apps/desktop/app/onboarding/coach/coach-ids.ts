// What each person is told once, and the name under which their account remembers that.

export const COACH_IDS = {
  tour: 'coach:tour',
  edit: 'coach:edit',
  publish: 'coach:publish',
  'tip-together': 'tip:together',
  'tip-video-edit': 'tip:video-edit',
  'tip-ai-edit': 'tip:ai-edit',
  'tip-invite': 'tip:invite',
  'tip-explainer': 'tip:explainer',
  'tip-chat': 'tip:chat',
  'tip-images': 'tip:images',
  'tip-spot-edit': 'tip:spot-edit',
} as const;

export type CoachKey = keyof typeof COACH_IDS;

export function isCoachKey(value: unknown): value is CoachKey {
  return typeof value === 'string' && Object.hasOwn(COACH_IDS, value);
}
