// Opens the business license of an application in a window of its own. It comes from a stranger: what it is, its first bytes say,
// and whatever isn't a picture or a PDF is only saved.
import { typeByFirstBytes } from '#shared/files/first-bytes.ts';
import { addressOfRoute } from '#shared/service/routes.ts';
import { authHeaders } from '../../../admin/requests/auth-headers.ts';
import { saveDownload } from '../../../core/host/save-download.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { apiUrl } from '../../../core/service/api-address.ts';
import { ApiError } from '../../../core/service/api-client.ts';
import { apiErr } from '../../../core/service/api-err.ts';

const KEPT_MS = 60_000;
const ROUTE = 'GET /sys-admin/affiliates/applications/:application/license';

export async function openLicense(application: string): Promise<void> {
  const address = apiUrl(addressOfRoute(ROUTE, { application }).path);
  try {
    const answer = await fetch(address, { headers: authHeaders() });
    if (!answer.ok) throw new ApiError(answer.status, '', await answer.json().catch(() => null));
    openSafely(await answer.bytes(), address);
  } catch (failure) {
    showToast(apiErr(failure), { kind: 'error' });
  }
}

function openSafely(bytes: Uint8Array<ArrayBuffer>, address: string): void {
  const type = typeByFirstBytes(bytes);
  // A browser's reader of PDFs is shut out of everything that this page makes by itself.
  if (type === 'application/pdf') window.open(address, '_blank', 'noopener');
  else if (type === 'image/png' || type === 'image/jpeg') {
    const picture = URL.createObjectURL(new Blob([bytes], { type }));
    window.open(picture, '_blank', 'noopener');
    setTimeout(() => URL.revokeObjectURL(picture), KEPT_MS);
  } else saveDownload(new Blob([bytes]), 'license');
}
