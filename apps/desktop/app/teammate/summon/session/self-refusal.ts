// Why an ask to the person's own computers was refused.

export interface SelfRefusal {
  kind: 'noComputer' | 'notConfirmed' | 'rate' | 'other';
}

export function selfRefusal(error: unknown): SelfRefusal {
  // `Object()` lets null, undefined or a bare string be taken apart without throwing; they end as
  // `other`.
  const { data, code: own, status } = Object(error) as { data?: unknown; code?: unknown; status?: unknown };
  const { error: told } = Object(data) as { error?: unknown };
  // The first string wins, `data.error` before `code`: with `NoComputers` and `HTTP_409` it is
  // `NoComputers`.
  const code = [told, own].find((one) => typeof one === 'string') ?? '';
  if (code === 'NoComputers') return { kind: 'noComputer' };
  if (code === 'DeviceNotConfirmed') return { kind: 'notConfirmed' };
  if (status === 429 || code === 'RateLimited') return { kind: 'rate' };
  return { kind: 'other' };
}
