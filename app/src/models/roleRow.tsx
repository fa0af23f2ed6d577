/*
 * Draws one model of a role as a settings row whose menu changes its thinking level, moves it,
 * opens its connection or removes it. The row keeps no state of its own: it derives labels and
 * menu entries from its props, and one handler maps the id of a chosen entry back to the matching
 * callback. Ids and handler therefore have to change together. The rank display is exported too,
 * so that rows built elsewhere can look the same.
 */
import {
  isSameProvider,
  type RoleNames,
  roleModelLabel,
  roleProviderName,
  thinkingLevelLabel,
} from '@wemblix/client/models';
import {
  connectionDisplayName,
  type ModelCredential,
  type ModelRoleChoice,
} from '@wemblix/schema/models';
import type { ThinkingLevel } from '@wemblix/schema/shared';
import { StyleSheet, Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import type { MenuAction } from '../ui/menu';
import { RowMenu } from '../ui/rowMenu';
import { SettingsRow } from '../ui/settingsRows';
import type { ModelProvider } from './modelProviderList';

interface RoleRowProps {
  model: ModelRoleChoice;
  /** The rank of the model. Omitted if there is only one row. */
  number?: number;
  isFirst: boolean;
  isLast: boolean;
  names: RoleNames;
  credentials: readonly ModelCredential[];
  providers: readonly ModelProvider[];
  /** Shows the thinking level, which only applies to the main model. */
  showsThinking: boolean;
  thinkingLevels: readonly ThinkingLevel[];
  disabled: boolean;
  onPress: () => void;
  onThink: (level: ThinkingLevel | null) => void;
  onMove: (offset: -1 | 1) => void;
  onManage: (connection: ModelCredential) => void;
  onRemove: () => void;
}

/**
 * Prefix of the ids for thinking levels. The submenu's own id, 'thinking', has no colon and so
 * isn't taken for a level.
 */
const THINKING = 'thinking:';

/** Row of a role's model, with a menu of actions. */
export function RoleRow(props: RoleRowProps) {
  const { model, names, credentials, thinkingLevels, disabled } = props;
  const { t } = useI18n();
  const label = roleModelLabel(names, model);
  const providerName = roleProviderName(names, model, props.providers);
  // Undefined if the model names no connection or one that isn't in the list. The row then shows
  // just the provider's name.
  const own = credentials.find(({ id }) => id === model.credentialId);
  const connectionName = own ? connectionDisplayName(own, providerName) : providerName;
  // For managing, the first connection to the same provider serves as a substitute. Without one,
  // the menu has no manage entry.
  const connection =
    own ?? credentials.find(({ provider }) => isSameProvider(provider, model.provider));
  // A falsy level leaves thinking falsy too, and the detail text drops it, so a model without a
  // level shows only its connection.
  const level = props.showsThinking && model.thinkingLevel;
  const thinking = level && t('Thinking: {level}', { level: thinkingLevelLabel(level, t) });

  // A missing level counts as null, which marks the default entry. Its id is the bare prefix,
  // 'thinking:'.
  const levelAction = (id: ThinkingLevel | null, title: string): MenuAction => ({
    id: THINKING + (id ?? ''),
    title,
    state: id === (model.thinkingLevel ?? null) ? 'on' : 'off',
  });
  // Entries that don't apply become false and are filtered out before the menu gets them. A lone
  // model is both first and last, so it has neither move entry.
  const actions: (MenuAction | false)[] = [
    thinkingLevels.length > 0 && {
      id: 'thinking',
      title: t('Thinking'),
      subactions: [
        levelAction(null, t('Default')),
        ...thinkingLevels.map((id) => levelAction(id, thinkingLevelLabel(id, t))),
      ],
    },
    !props.isFirst && { id: 'moveUp', title: t('Move up') },
    !props.isLast && { id: 'moveDown', title: t('Move down') },
    connection !== undefined && {
      id: 'manage',
      title: t('Manage {provider}', { provider: connectionName }),
    },
    { id: 'remove', title: t('Remove'), attributes: { destructive: true } },
  ];
  const act = (action: string) => {
    // The row may have been disabled while the menu was open.
    if (disabled) return;
    // 'thinking:high' yields 'high', while 'thinking:' leaves an empty string that turns into
    // null, the default.
    if (action.startsWith(THINKING))
      props.onThink((action.slice(THINKING.length) || null) as ThinkingLevel | null);
    else if (action === 'moveUp') props.onMove(-1);
    else if (action === 'moveDown') props.onMove(1);
    else if (action === 'manage' && connection) props.onManage(connection);
    else if (action === 'remove') props.onRemove();
  };

  return (
    <RowMenu title={label} actions={actions.filter((action) => action !== false)} onAction={act}>
      {(trigger) => (
        <SettingsRow
          {...trigger}
          leading={<RowNumber value={props.number} />}
          title={label}
          detail={[connectionName, thinking].filter(Boolean).join(', ')}
          chevron="right"
          disabled={disabled}
          onPress={props.onPress}
        />
      )}
    </RowMenu>
  );
}

/** Shows the rank of a row. Hidden from screen readers, which read the rows in order. */
export function RowNumber({ value }: { value?: number }) {
  const { native } = useTheme();
  if (value === undefined) return null;
  return (
    <Text
      aria-hidden
      importantForAccessibility="no"
      style={[styles.number, { color: native.secondaryLabel }]}
    >
      {value}
    </Text>
  );
}

const styles = StyleSheet.create({
  number: { minWidth: 18, fontSize: 15, textAlign: 'center', fontVariant: ['tabular-nums'] },
});
