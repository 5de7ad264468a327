// The create session that the next runs belong to. By itself, as each start sets it, and hardly any follows a run.

let id: string | null = null;

export function runSession(): string | null {
  return id;
}

export function setRunSession(next: string | null): void {
  id = next;
}
