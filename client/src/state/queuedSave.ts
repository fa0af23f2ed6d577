export interface QueuedSaveOptions<Value> {
  /** Saves one value. After an error with a status below 500, the value was certainly not saved. */
  save(value: Value): Promise<unknown>;
  /** Called with each edit, and with the last saved value when a save is rolled back. */
  onChange(value: Value): void;
  /** Called with the error of a save that was rolled back, or of `onSaved`. */
  onError(error: unknown): void;
  onSaved?(value: Value): Promise<unknown>;
  onSavingChange?(saving: boolean): void;
  equals?(one: Value, other: Value): boolean;
}

export interface QueuedSave<Value> {
  update(value: Value): void;
  /** Resolves once all edits are saved. Rejects with the error of a save that was rolled back. */
  flush(): Promise<void>;
  /** Sets a value from outside. Ignored while a save is running. */
  reset(value: Value): void;
}

/**
 * Saves edits one at a time, as optimistic updates. Edits made during a save are combined into one
 * later save. A failed save is rolled back, unless a newer edit supersedes it.
 */
export function createQueuedSave<Value>(
  initial: Value,
  options: QueuedSaveOptions<Value>,
): QueuedSave<Value> {
  const { save, onChange, onError, onSaved, onSavingChange, equals = Object.is } = options;
  let saved = initial;
  let wanted = initial;
  let saving = false;
  let edits = 0;
  /** A superseded save has failed, but the server may have stored its value. */
  let isUncertain = false;
  let failure: { error: unknown } | undefined;
  let run: Promise<void> | undefined;

  const saveOnce = async () => {
    const value = wanted;
    const editsBefore = edits;
    isUncertain = false;
    try {
      await save(value);
    } catch (error) {
      if (edits !== editsBefore) {
        const isRefusal = Object(error).status < 500;
        isUncertain = !isRefusal;
        return;
      }
      failure = { error };
      wanted = saved;
      onChange(saved);
      onError(error);
      return;
    }
    saved = value;
    failure = undefined;
    try {
      await onSaved?.(value);
    } catch (error) {
      onError(error);
    }
  };

  const saveWanted = async () => {
    saving = true;
    try {
      onSavingChange?.(true);
      while (isUncertain || !equals(wanted, saved)) await saveOnce();
    } finally {
      saving = false;
      onSavingChange?.(false);
    }
  };

  return {
    update(value) {
      edits += 1;
      wanted = value;
      onChange(value);
      if (saving) return;
      failure = undefined;
      run = saveWanted();
    },
    async flush() {
      while (run) {
        const awaited = run;
        await awaited;
        if (run === awaited) run = undefined;
      }
      if (failure) throw failure.error;
    },
    reset(value) {
      if (saving) return;
      saved = value;
      wanted = value;
      failure = undefined;
    },
  };
}
