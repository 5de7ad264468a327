/** The consoles have no editor to get ready. */
export function shouldWarmEditorAssets(): boolean {
  try {
    const path = location.pathname;
    return !(path === '/sys-admin' || path.startsWith('/sys-admin/') || path.startsWith('/internal/kelvora'));
  } catch {
    return true;
  }
}
