import type { BackendMirror } from '../user/backend-mirror';

/** A backend that writes down each call as its name and arguments; one that `fails` refuses it. */
export function recordingMirror(fails = false): { mirror: BackendMirror; calls: string[] } {
  const calls: string[] = [];
  const mirror = new Proxy({} as BackendMirror, {
    get:
      (_, name) =>
      async (...args: unknown[]) => {
        const texts = args.map((arg) => (typeof arg === 'string' ? arg : JSON.stringify(arg)));
        calls.push([String(name), ...texts].join(' '));
        if (fails) throw new Error('unreachable');
      },
  });
  return { mirror, calls };
}
