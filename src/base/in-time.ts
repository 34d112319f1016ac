/** What an answer is worth that does not come within so many milliseconds: the fallback. */
export async function inTime<T>(answer: Promise<T>, limit: number, fallback: T): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<T>((resolve) => {
    timer = setTimeout(resolve, limit, fallback);
  });
  try {
    return await Promise.race([answer, tooLate]);
  } finally {
    clearTimeout(timer);
  }
}
