import { screen } from '@testing-library/react-native';
import { AccessibilityInfo, StyleSheet } from 'react-native';

// Simulates what TalkBack reads, based on the props that Android receives. The rules follow React
// Native's ReactAccessibilityDelegate and BaseViewManager: a focusable view is one stop and includes
// the text of all descendants that aren't focusable; a label replaces the text of its descendants.

interface Node {
  type: string;
  props: Record<string, unknown>;
  children: (Node | string)[] | null;
}
type States = Partial<Record<'checked' | 'selected' | 'disabled' | 'expanded', boolean>>;

const CLICKABLE = ['button', 'imagebutton', 'togglebutton'];
const SPOKEN_ROLES = [
  ...['button', 'link', 'switch', 'checkbox', 'radio', 'heading', 'image', 'alert', 'tab'],
  ...['menuitem', 'progressbar', 'combobox'],
];
const ROLE_NAMES: Record<string, string> = { header: 'heading', img: 'image' };

const roleOf = ({ props }: Node) => {
  const role = String(props.role ?? props.accessibilityRole ?? '');
  return ROLE_NAMES[role] ?? role;
};
const labelOf = ({ props }: Node) =>
  (props['aria-label'] ?? props.accessibilityLabel) as string | undefined;
const styleOf = ({ props }: Node) => StyleSheet.flatten(props.style as object) as ViewStyles;
type ViewStyles = { display?: string; flexDirection?: string } | undefined;

const isHidden = (node: Node) =>
  node.props['aria-hidden'] === true ||
  node.props.importantForAccessibility === 'no-hide-descendants' ||
  styleOf(node)?.display === 'none';

function isFocusable(node: Node): boolean {
  const { accessible, focusable, tabIndex } = node.props;
  if (node.type === 'TextInput' || CLICKABLE.includes(roleOf(node))) return true;
  return accessible === true || (tabIndex === undefined ? focusable === true : tabIndex === 0);
}

/** Android reads views in layout order, not in source order. */
function childrenOf(node: Node): Node[] {
  const views = (node.children ?? []).filter((child) => typeof child !== 'string');
  return styleOf(node)?.flexDirection?.endsWith('-reverse') ? views.reverse() : views;
}

/**
 * A view that isn't focusable but has a role, states or actions gets the text of its descendants as
 * description, which makes it a stop. The descendants are then read again.
 */
function isDescribed(node: Node): boolean {
  const { props } = node;
  const hasState = ['busy', 'checked', 'disabled', 'expanded', 'selected'].some(
    (state) => props[`aria-${state}`] !== undefined,
  );
  return (
    node.type !== 'Text' &&
    (hasState ||
      props.accessibilityState != null ||
      props.accessibilityActions != null ||
      SPOKEN_ROLES.includes(roleOf(node)) ||
      roleOf(node) === 'none')
  );
}

const wordsIn = (node: Node | string): string =>
  typeof node === 'string' ? node : (node.children ?? []).map(wordsIn).join('');

function labelledBy({ props }: Node): string {
  const id = props['aria-labelledby'];
  const [label] = id ? screen.container.queryAll((view) => view.props.nativeID === id) : [];
  return label ? wordsIn(label as Node) : '';
}

function description(node: Node): string {
  const { props } = node;
  const value = (props['aria-valuetext'] ??
    (props.accessibilityValue as { text?: string } | undefined)?.text) as string | undefined;
  // Android ignores the label of a field with a text or a placeholder.
  if (node.type === 'TextInput' && (props.value || props.placeholder))
    return [props.value, props.placeholder, labelledBy(node)].filter(Boolean).join(', ');
  const described = [labelOf(node), value].filter(Boolean).join(', ');
  if (described) return described;
  if (node.type === 'Text') return wordsIn(node).trim();
  return childrenOf(node)
    .filter((child) => !isHidden(child) && !isFocusable(child))
    .map(description)
    .filter(Boolean)
    .join(', ');
}

function states({ props }: Node): string[] {
  const given = props.accessibilityState as States | undefined;
  const state = (name: keyof States) => (props[`aria-${name}`] ?? given?.[name]) as unknown;
  const isOn = state('checked');
  const isOpen = state('expanded');
  return [
    isOn === undefined ? '' : isOn ? 'on' : 'off',
    state('selected') ? 'selected' : '',
    isOpen === undefined ? '' : isOpen ? 'expanded' : 'collapsed',
    state('disabled') || props.disabled ? 'disabled' : '',
  ];
}

function speech(node: Node): string {
  const role = roleOf(node);
  const parts = [description(node), ...states(node), SPOKEN_ROLES.includes(role) ? role : ''];
  return [...parts, node.props.accessibilityHint].filter(Boolean).join(', ');
}

/** Focusable descendants of a focusable view are stops of their own. */
const stopsWithin = (node: Node): string[] =>
  childrenOf(node)
    .filter((child) => !isHidden(child))
    .flatMap((child) => (isFocusable(child) ? stops(child) : stopsWithin(child)));

function stops(node: Node): string[] {
  if (isHidden(node)) return [];
  if (isFocusable(node)) return [speech(node), ...stopsWithin(node)].filter(Boolean);
  if (node.type === 'Text') return [speech(node)].filter(Boolean);
  const isSaid = node.props.importantForAccessibility !== 'no';
  const own = isSaid && (labelOf(node) || isDescribed(node)) ? [speech(node)].filter(Boolean) : [];
  return [...own, ...childrenOf(node).flatMap(stops)];
}

/** Returns the speech of each stop, from top to bottom. */
export const readAloud = (): string[] => stops(screen.toJSON() as Node);

/** Returns the announcements. */
export const announced = (): string[] =>
  jest.mocked(AccessibilityInfo.announceForAccessibility).mock.calls.map(([text]) => text);
