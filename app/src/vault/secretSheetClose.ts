import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { TextInput } from 'react-native';

// A field that goes away with a secret in it leaves it behind: in the keyboard's suggestions, or in the
// offer to keep a password. So a sheet first empties its fields, and closes when one has said so.

/** The fields of a sheet that hold secrets, by their place. */
export function createSecretInputs() {
  const inputs: (TextInput | null)[] = [];
  return {
    /** The `ref` of the field at this place. */
    at: (place: number) => (input: TextInput | null) => {
      inputs[place] = input;
    },
    focus: (place: number) => inputs[place]?.focus(),
    release() {
      for (const input of inputs) input?.clear();
      for (const input of inputs) input?.blur();
    },
  };
}
export type SecretInputs = ReturnType<typeof createSecretInputs>;

/** A field that has not been edited says nothing. */
const LONGEST_WAIT_MS = 500;

interface SecretSheetClose {
  close: () => void;
  /** The sheet is on its way out: its fields take nothing more. */
  closing: boolean;
  /** Takes the text with which a secret field has ended its editing. */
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
