/** Where people go once they have sent a form. */

/** As a click on a link, which the program can follow where a page may not load another one itself. */
export function follow(address: string | null | undefined): void {
  if (!address?.trim()) return;
  const url = new URL(address, document.baseURI);
  if (!/^https?:$/.test(url.protocol)) return;
  const link = document.createElement('a');
  // As it is written: the program knows its own pages by that.
  link.href = address;
  document.body.append(link);
  link.click();
  link.remove();
}
