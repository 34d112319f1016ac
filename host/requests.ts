import type { WebSocket } from 'ws';
import { isJsonObject } from '../src/base/json';
import { joinFrame, splitFrame } from '../src/host/request-door';
import { toWireError } from '../src/host/wire';
import { limited, type OutsideRequest, outsideError, requestOutside } from './outside';
import type { HostServer } from './service';

interface RequestHead extends Omit<OutsideRequest, 'body' | 'signal'> {
  id: number;
  hasBody?: boolean;
  cancel?: boolean;
}

/** The app's requests to other servers, any number at once, over the "/requests" socket. */
export function serveRequests(server: HostServer): void {
  server.socket('/requests', (socket) => {
    const running = new Map<number, AbortController>();
    socket.on('message', (data) => {
      const frame = readFrame(data as Buffer);
      if (!frame) return;
      const { head, body } = frame;
      if (head.cancel) {
        running.get(head.id)?.abort();
        return;
      }
      const control = new AbortController();
      running.set(head.id, control);
      const request = { ...head, body: head.hasBody ? body : null, signal: control.signal };
      void answer(socket, head.id, request).finally(() => running.delete(head.id));
    });
    socket.on('close', () => {
      for (const control of running.values()) control.abort();
    });
  });
}

/** Null for a frame that is none. */
function readFrame(data: Buffer): { head: RequestHead; body: Uint8Array } | null {
  try {
    const frame = splitFrame<RequestHead>(data);
    return isJsonObject(frame.head) ? frame : null;
  } catch {
    return null;
  }
}

/** A short answer travels in one frame: the page reads it only when it is complete. */
async function answer(socket: WebSocket, id: number, request: OutsideRequest): Promise<void> {
  try {
    const { body, ...about } = await requestOutside(request);
    let head: object = { id, ...about };
    let latest: Uint8Array | null = null;
    for await (const chunk of limited(body)) {
      if (latest) {
        await send(socket, joinFrame(head, latest));
        head = { id };
      }
      latest = chunk;
    }
    await send(socket, joinFrame({ ...head, end: true }, latest));
  } catch (error) {
    const url = URL.canParse(request.url) ? new URL(request.url) : undefined;
    socket.send(joinFrame({ id, error: toWireError(outsideError(error, url)) }), () => {});
  }
}

/** Waits until the piece has left, so that a fast server does not fill the memory. */
function send(socket: WebSocket, frame: Uint8Array): Promise<void> {
  return new Promise((resolve, reject) => {
    socket.send(frame, (error) => (error ? reject(error) : resolve()));
  });
}
