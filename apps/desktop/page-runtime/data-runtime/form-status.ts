/** A line beside a form's button that says why nothing was sent, or that it was. It is never part of the page. */

const KIND = 'form-status';

export function sayAt(button: Element, text: string, isGood = false): void {
  let line = button.parentElement?.querySelector<HTMLElement>(`:scope > [data-veskarune-overlay="${KIND}"]`);
  if (!text) {
    line?.remove();
    return;
  }
  if (!line) {
    line = document.createElement('p');
    line.setAttribute('data-veskarune-overlay', KIND);
    line.setAttribute('role', 'status');
    line.style.cssText = 'margin:8px 0;font:500 14px/1.5 system-ui,sans-serif';
    button.after(line);
  }
  line.style.color = isGood ? 'inherit' : '#b3261e';
  line.textContent = text;
  line.scrollIntoView({ block: 'nearest' });
}
