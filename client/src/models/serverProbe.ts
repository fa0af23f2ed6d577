/** Models of a server that is not connected yet. */
export interface ModelProbeState {
  models: readonly string[];
  /** Address that `models` were loaded from. */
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

/**
 * Lists the models of a server. If several probes overlap, only the latest one publishes its
 * result.
 */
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
    /** Ignores the result of a running probe. */
    invalidate,
    reset() {
      invalidate();
      publish(initialModelProbeState);
    },
  };
}
