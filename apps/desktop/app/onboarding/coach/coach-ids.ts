// What each person is told once, and the name under which their account remembers that.

export const COACH_IDS = {
  tour: 'coach:tour',
  edit: 'coach:edit',
  publish: 'coach:publish',
} as const;

export type CoachKey = keyof typeof COACH_IDS;

export function isCoachKey(value: unknown): value is CoachKey {
  return typeof value === 'string' && Object.hasOwn(COACH_IDS, value);
}
