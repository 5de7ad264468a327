// The browser's dialog for files. What opened it may be gone by the time the person has chosen.

/** Empty when the person chooses none. */
export function chooseFiles({ accept = '', multiple = false } = {}): Promise<File[]> {
  const input = document.createElement('input');
  Object.assign(input, { type: 'file', accept, multiple });
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    input.click();
  });
}
