// The code of an assignment, as people read it from a wall and type it: capitals, spaces and dashes don't matter.

export function normalizeAssignCode(code: string): string {
  return code.toUpperCase().replace(/[^A-Z\d]/g, '');
}
