/**
 * For work that asks a server several things, and tells of each answer by `heard`. When that stays out
 * for so many milliseconds, the signal ends the work, and null is answered without waiting for it.
 */
export async function untilSilent<T>(
  patience: number,
  work: (signal: AbortSignal, heard: () => void) => Promise<T>,
): Promise<T | null> {
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const ended = new Promise<null>((resolve) => {
    silence.signal.addEventListener('abort', () => resolve(null));
  });
  const heard = () => {
    clearTimeout(timer);
    timer = setTimeout(() => silence.abort(), patience);
  };
  heard();
  try {
    return await Promise.race([work(silence.signal, heard), ended]);
  } finally {
    clearTimeout(timer);
  }
}
