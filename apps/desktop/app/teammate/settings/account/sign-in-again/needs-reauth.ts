// What the service only lets people change who have signed in a short while ago.
import { failure } from '../../teams/failure.ts';

const REASONS: readonly unknown[] = ['RecentSignInRequired', 'FreshSignIn'];

export function needsReauth(error: unknown): boolean {
  const { code } = Object(error) as { code?: unknown };
  return REASONS.includes(failure(error).error) || REASONS.includes(code);
}
