// Some screens ask the service past the app's client. In the demo these questions, too, are answered in the page.
import { API_PATH } from '../../../core/service/api-address.ts';

type Reply = (method: string, address: string, body?: unknown) => Promise<Response>;

export function answerFetchesHere(reply: Reply): void {
  const own = window.fetch.bind(window);
  window.fetch = async (input, init) => {
    const address = new URL(input instanceof Request ? input.url : input, location.href);
    if (!address.pathname.startsWith(`${API_PATH}/`)) return own(input, init);
    const { method = 'GET', body } = init ?? {};
    return reply(method, address.href, typeof body === 'string' ? readable(body) : undefined);
  };
}

function readable(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return undefined;
  }
}
