// What the teammate's screens need to know of any failure, whoever has failed.
export interface Failure {
  /** 0 where there was no answer. */
  status: number;
  /** The service's own code, such as "NameNotAvailable". */
  error: string | null;
}

export function failure(error: unknown): Failure {
  const { status, data } = Object(error) as { status?: unknown; data?: unknown };
  const code: unknown = Object(data).error;
  return {
    status: typeof status === 'number' ? status : 0,
    error: typeof code === 'string' ? code : null,
  };
}
