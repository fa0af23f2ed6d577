export interface QueuedSaveOptions<Value> {
  /** Stores one value. Only a failure with a status below 500 says for sure that it was not stored. */
  save(value: Value): Promise<unknown>;
  /** Shows a value: every edit at once, and the last saved value after a failure. */
  onChange(value: Value): void;
  /** Told why a save was rolled back, or why `onSaved` failed. */
  onError(error: unknown): void;
  onSaved?(value: Value): Promise<unknown>;
  onSavingChange?(saving: boolean): void;
  equals?(one: Value, other: Value): boolean;
}

export interface QueuedSave<Value> {
  update(value: Value): void;
  /** Waits until nothing is being saved, and fails with the error of a save that was rolled back. */
  flush(): Promise<void>;
  /** The value was replaced from outside; ignored while a save is under way. */
  reset(value: Value): void;
}

/**
 * Saves edits one at a time while the screen already shows the newest. Edits made during a save are
 * merged into one later save. Without a newer edit behind it, a failed save is rolled back.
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
  /** A newer edit has overtaken a save that failed: the value may have been stored all the same. */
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
