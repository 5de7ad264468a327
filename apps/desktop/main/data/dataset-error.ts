/** A refusal with the code that the app branches on. */
export class DatasetError extends Error {
  override name = 'DatasetError';
  readonly status: number;
  readonly code: string;

  constructor(status: number, code: string) {
    super(code);
    this.status = status;
    this.code = code;
  }
}
