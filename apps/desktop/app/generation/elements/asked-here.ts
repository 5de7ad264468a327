// The jobs that this tab has begun for elements. It outlasts a reload.

const KEY = 'lx_element_jobs';
const MOST_KEPT = 20;

export function noteAskedHere(jobId: string): void {
  try {
    sessionStorage.setItem(KEY, JSON.stringify([...asked(), jobId].slice(-MOST_KEPT)));
  } catch {
    // Another window may put the element in first, then.
  }
}

export function wasAskedHere(jobId: string): boolean {
  return asked().includes(jobId);
}

function asked(): unknown[] {
  try {
    const kept: unknown = JSON.parse(sessionStorage.getItem(KEY) ?? '[]');
    return Array.isArray(kept) ? kept : [];
  } catch {
    return [];
  }
}
