// A failure of the computer's own program reaches its windows as a message alone, which ends in a code and a status:
// "… KEY_CHANGED (409)". Here it gets both back, so that screens can tell failures apart.

const CODE = /([\w.-]{2,60})(?: \((\d{3})\))?\s*$/;
const WAIT = /(?:^|\s)wait (\d+)s · /;

/** Completes the error and answers it. What it has already stays. */
export function restoreBridgeError<Failure>(error: Failure): Failure {
  if (typeof error !== 'object' || error === null) return error;
  const failure = error as { message?: unknown; code?: unknown; status?: unknown; retryAfterSeconds?: unknown };
  const message = typeof failure.message === 'string' ? failure.message : '';
  const [, code, status] = CODE.exec(message) ?? [];
  const [, wait] = WAIT.exec(message) ?? [];
  if (code && typeof failure.code !== 'string') failure.code = code;
  if (status && typeof failure.status !== 'number') failure.status = Number(status);
  if (wait && typeof failure.retryAfterSeconds !== 'number') failure.retryAfterSeconds = Number(wait);
  return error;
}

type Calls = Record<string, unknown>;

/** Groups of calls, each with a listener `onChange` that stays as it is. */
const GROUPS = ['updates', 'assistants'];

/** The same calls, whose failures carry `code`, `status` and `retryAfterSeconds`. */
export function withErrorCodes<Bridge extends object>(bridge: Bridge): Bridge {
  return restoring(bridge, 'onEvent', (name, member) =>
    GROUPS.includes(name) && typeof member === 'object' && member ? restoring(member, 'onChange') : undefined,
  ) as Bridge;
}

function restoring(
  calls: object,
  listener: string,
  other: (name: string, member: unknown) => unknown = () => undefined,
): Calls {
  const wrapped: Calls = {};
  for (const [name, member] of Object.entries(calls)) {
    if (typeof member !== 'function') {
      const group = other(name, member);
      if (group) wrapped[name] = group;
    } else if (name === listener) wrapped[name] = member.bind(calls);
    else {
      wrapped[name] = async (...args: unknown[]) => {
        try {
          return await member.apply(calls, args);
        } catch (error) {
          throw restoreBridgeError(error);
        }
      };
    }
  }
  return wrapped;
}
