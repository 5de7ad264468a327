// The service lets only so many new devices join within an hour. A browser that answers for the first time may be one too many.

export function isTooManyNewDevices(failure: unknown): boolean {
  const { code, data } = Object(failure) as { code?: unknown; data?: unknown };
  return [code, (Object(data) as { error?: unknown }).error].includes('TooManyNewDevices');
}

const HOUR_S = 3600;

/** When one may join again, in milliseconds. */
export function newDevicesRetryAt(failure: unknown, now = Date.now()): number {
  const { retryAfterSeconds, data } = Object(failure) as { retryAfterSeconds?: unknown; data?: unknown };
  const told = retryAfterSeconds ?? (Object(data) as { retryAfterSeconds?: unknown }).retryAfterSeconds;
  return now + (typeof told === 'number' && told > 0 ? told : HOUR_S) * 1000;
}
