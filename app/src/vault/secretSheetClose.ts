import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { TextInput } from 'react-native';

import { openKeyboardSoon } from '../ui/openKeyboard';

// If a field unmounts while it contains a secret, the keyboard may suggest it later, or the system
// may offer to save it as a password. So a sheet first clears its fields, and closes when one of
// them has reported this.

/** Refs of the fields with secrets, by position. */
export function createSecretInputs() {
  const inputs: (TextInput | null)[] = [];
  return {
    /** Returns the `ref` for the field at this position. */
    at: (place: number) => (input: TextInput | null) => {
      inputs[place] = input;
    },
    focus: (place: number) => inputs[place]?.focus(),
    /** For a sheet that is just opening. */
    focusSoon: (place: number) => void openKeyboardSoon(() => inputs[place] ?? null),
    release() {
      for (const input of inputs) input?.clear();
      for (const input of inputs) input?.blur();
    },
  };
}
export type SecretInputs = ReturnType<typeof createSecretInputs>;

/** Closes the sheet anyway after this time, since fields that weren't edited report nothing. */
const LONGEST_WAIT_MS = 500;

interface SecretSheetClose {
  close: () => void;
  /** True while the sheet is closing. Its fields then can't be edited. */
  closing: boolean;
  /** Called with the text of a secret field when its editing ends. */
  endEditing: (text: string) => void;
}

export function useSecretSheetClose(
  inputs: SecretInputs,
  clearSecrets: () => void,
  onClose: () => void,
): SecretSheetClose {
  const phase = useRef<'open' | 'closing' | 'closed'>('open');
  const [closing, setClosing] = useState(false);

  const finish = () => {
    if (phase.current !== 'closing') return;
    phase.current = 'closed';
    requestAnimationFrame(onClose);
  };
  const finishAnyway = useEffectEvent(finish);
  useEffect(() => {
    if (!closing) return;
    const timer = setTimeout(() => finishAnyway(), LONGEST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [closing]);

  return {
    close() {
      if (phase.current !== 'open') return;
      phase.current = 'closing';
      clearSecrets();
      setClosing(true);
      inputs.release();
    },
    closing,
    endEditing(text) {
      if (text === '') finish();
    },
  };
}
