interface Question<Asked> {
  readonly id: number;
  readonly asked: Asked;
}

interface Waiting<Answer> {
  resolve(answer: Answer): void;
  reject(error: Error): void;
}

/**
 * Long work in a thread of its own, so that the page never waits for it. The thread begins with the
 * first question and answers one after the other with `answerPage`.
 */
export function askThread<Asked, Answer>(begin: () => Worker): (asked: Asked) => Promise<Answer> {
  let thread: Worker | null = null;
  let lastId = 0;
  const waiting = new Map<number, Waiting<Answer>>();

  function listenTo(begun: Worker): Worker {
    begun.onmessage = ({ data: { id, answer } }) => {
      waiting.get(id)?.resolve(answer);
      waiting.delete(id);
    };
    // Without its code, or with an error in it, no answer would ever come.
    begun.onerror = ({ message }) => {
      begun.terminate();
      thread = null;
      for (const { reject } of waiting.values()) reject(new Error(`thread: ${message}`));
      waiting.clear();
    };
    return begun;
  }

  return (asked) => {
    thread ??= listenTo(begin());
    const question: Question<Asked> = { id: ++lastId, asked };
    thread.postMessage(question);
    return new Promise((resolve, reject) => {
      waiting.set(question.id, { resolve, reject });
    });
  };
}

/** The thread's side: called once, in the file that the thread runs. */
export function answerPage<Asked, Answer>(answer: (asked: Asked) => Answer): void {
  self.onmessage = ({ data: { id, asked } }: MessageEvent<Question<Asked>>) => {
    self.postMessage({ id, answer: answer(asked) });
  };
}
