/** A failure that a screen tells apart. Its message ends as the window's bridge reads it: "… KEY_CHANGED (409)". */
export class AgentError extends Error {
  override name = 'AgentError';
  readonly code: string;
  readonly status: number;

  constructor(code: string, status: number, words = '[teammate-agent]') {
    super(`${words} ${code} (${status})`);
    this.code = code;
    this.status = status;
  }
}
