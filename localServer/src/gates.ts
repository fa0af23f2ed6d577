/** Named points at which tests can pause the server. */
export function createGates<Name extends string>() {
  const closed = new Map<Name, Promise<void>>();
  return {
    /** Closes a gate; returns the function that opens it. */
    hold(name: Name): () => void {
      let open = () => {};
      const gate = new Promise<void>((resolve) => {
        open = resolve;
      });
      closed.set(name, gate);
      return () => {
        if (closed.get(name) === gate) closed.delete(name);
        open();
      };
    },
    opened: (name: Name) => closed.get(name),
  };
}
