// Checks what the service answers, field by field. The first one that isn't what was agreed refuses the whole answer: a figure is
// never guessed.

/** Names the field by its path: "gen-depth.totals.runs — expected a number". */
export class ContractError extends Error {
  override name = 'ContractError';
}

/** Answers the value as it has to be, or throws a `ContractError`. */
export type Check<Value> = (raw: unknown, path: string) => Value;

/** For whatever else an answer has to be. */
export function expected(path: string, what: string): ContractError {
  return new ContractError(`${path} — expected ${what}`);
}

export const asObj: Check<Record<string, unknown>> = (raw, path) => {
  if (typeof raw !== 'object' || raw === null || Array.isArray(raw)) throw expected(path, 'an object');
  return raw as Record<string, unknown>;
};
export const asStr: Check<string> = (raw, path) => {
  if (typeof raw !== 'string') throw expected(path, 'a text');
  return raw;
};
export const asNum: Check<number> = (raw, path) => {
  if (typeof raw !== 'number') throw expected(path, 'a number');
  return raw;
};
export const asBool: Check<boolean> = (raw, path) => {
  if (typeof raw !== 'boolean') throw expected(path, 'true or false');
  return raw;
};

export function asArrOf<Value>(check: Check<Value>): Check<Value[]> {
  return (raw, path) => {
    if (!Array.isArray(raw)) throw expected(path, 'a list');
    return raw.map((one, index) => check(one, `${path}[${index}]`));
  };
}

/** What is missing isn't null: the service has to say that it couldn't work it out. */
export function orNull<Value>(check: Check<Value>): Check<Value | null> {
  return (raw, path) => (raw === null ? null : check(raw, path));
}

export const asNumOrNull = orNull(asNum);

/** Exactly these fields, checked in their order. Whatever else there is, is left out. */
export function asRecord<Value extends object>(
  fields: {
    [Name in keyof Value]-?: Check<Value[Name]>;
  },
): Check<Value> {
  const checks = Object.entries(fields) as [string, Check<unknown>][];
  return (raw, path) => {
    const given = asObj(raw, path);
    return Object.fromEntries(
      checks.map(([name, check]) => [name, check(given[name], `${path}.${name}`)]),
    ) as Value;
  };
}
