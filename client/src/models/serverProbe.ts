/** What is known about the models of a server that the user is about to connect. */
export interface ModelProbeState {
  models: readonly string[];
  /** The address that the models belong to. */
  baseUrl: string | null;
  probing: boolean;
}

export const initialModelProbeState: ModelProbeState = {
  models: [],
  baseUrl: null,
  probing: false,
};

interface ModelProbe {
  baseUrl: string;
  apiKey: string;
  request(server: { baseUrl: string; apiKey?: string }): Promise<{ models: string[] }>;
  onSuccess(models: string[]): void;
  onError(error: unknown): void;
}

/** Looks at servers; only the newest look tells what it has seen. */
export function createModelProbe(publish: (state: ModelProbeState) => void) {
  let generation = 0;
  const invalidate = () => {
    generation += 1;
  };
  return {
    async probe({ request, onSuccess, onError, ...typed }: ModelProbe): Promise<void> {
      const baseUrl = typed.baseUrl.trim();
      if (!baseUrl) return;
      const apiKey = typed.apiKey.trim();
      invalidate();
      const own = generation;
      publish({ ...initialModelProbeState, probing: true });
      let models: string[];
      try {
        ({ models } = await request({ baseUrl, ...(apiKey && { apiKey }) }));
      } catch (error) {
        if (own !== generation) return;
        publish(initialModelProbeState);
        onError(error);
        return;
      }
      if (own !== generation) return;
      publish({ models, baseUrl, probing: false });
      onSuccess(models);
    },
    /** What a running look brings no longer counts. */
    invalidate,
    reset() {
      invalidate();
      publish(initialModelProbeState);
    },
  };
}
