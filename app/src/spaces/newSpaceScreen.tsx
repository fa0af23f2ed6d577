/*
 * Guides the user through the steps for a new space, collecting the choices in one draft, and
 * creates the space from it at the end. The offers of the server decide which steps there are, so
 * the list of steps can change while the screen is open. The header buttons, the back press and
 * the submit of the first step all go through the same two functions, which check for a running
 * creation and an unfinished step change. Entering the new space is a separate stage after the
 * creation, in the hook at the end.
 */
import { typeScale } from '@wemblix/client/appearance';
import {
  addNewSpaceMember,
  chooseStartingPoint,
  createNewSpaceStepGuard,
  editNewSpaceMember,
  isNewSpaceStepComplete,
  type NewSpaceRequest,
  type NewSpaceStep,
  newSpaceAttempts,
  newSpaceDraft,
  newSpaceRequest,
  newSpaceSteps,
  removeNewSpaceMember,
  setSkillTaken,
  suggestedLeaderName,
  teamSkillsOf,
} from '@wemblix/client/spaces';
import { Stack, useIsFocused, useNavigation } from 'expo-router';
import { useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import type { rpc } from '../server/procedureCall';
import { SettingsPage } from '../settings/settingsPage';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { useBackPress } from '../ui/backPress';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { backHeaderOptions, cancelHeaderOptions, trailingHeaderOptions } from '../ui/headerButtons';
import { useLeaveScreen } from '../ui/leaveScreen';
import { FormError } from '../ui/settingsRows';
import { mayLeaveScreens } from '../ui/unsavedWork';
import { useNewSpaceOffers } from './newSpaceOffers';
import { refreshOrganizations } from './organizations';
import { PurposeStep } from './purposeStep';
import { SkillsStep } from './skillsStep';
import { createSpace, enterNewSpace, type MadeSpace } from './spaceCreation';
import { TeamStep } from './teamStep';

/** Creates a space with a leader and a team in up to three steps. */
export function NewSpace() {
  const { t } = useI18n();
  const { native } = useTheme();
  const call = useOpenedSpaceRpc();
  const { presets, templates, items } = useNewSpaceOffers(call);
  const { busy, error, setError, create } = useSpaceCreation(call);
  const close = useLeaveScreen();
  const [draft, setDraft] = useState(newSpaceDraft);
  const [step, setStep] = useState<NewSpaceStep>('purpose');
  // One guard serves all renders. The effect below returns guard.changed as its cleanup, so it
  // runs when a step is replaced and not when the first one appears. Moves in either direction ask
  // settled() first, and a tap that it turns down is dropped.
  const [guard] = useState(() => createNewSpaceStepGuard());
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once the other step is rendered.
  useLayoutEffect(() => guard.changed, [guard, step]);

  // While the items load, this is the same empty list as for an account without skills. The checks
  // for undefined below tell the two apart.
  const skills = teamSkillsOf(items ?? []);
  const steps = newSpaceSteps(skills);
  // Undefined on the first step, where the index becomes -1. If the steps are purpose, team and
  // skills, then team at index 1 has purpose before it and skills after it.
  const previousStep = steps[steps.indexOf(step) - 1];
  const nextStep = steps[steps.indexOf(step) + 1];
  // Until the skills have loaded, the team may not be the last step.
  const isLast = !nextStep && items !== undefined;
  const isComplete = isNewSpaceStepComplete(step, draft, items !== undefined);

  const goTo = (other: NewSpaceStep) => {
    // An error belongs to the step where it arose, so it doesn't follow the user to another one.
    setError(undefined);
    setStep(other);
  };
  const advance = () => {
    // Checked here although the header button is disabled in the same cases, because the purpose
    // step submits through this function too.
    if (!isComplete || busy || !guard.settled()) return;
    // On a final step whose items are still loading, neither branch applies and nothing happens.
    if (nextStep) goTo(nextStep);
    else if (isLast) void create(newSpaceRequest(draft, skills, templates));
  };
  const goBack = () => {
    if (busy || !guard.settled()) return;
    if (previousStep) goTo(previousStep);
    else close();
  };
  useBackPress(() => {
    // True keeps the press on this screen, where goBack either moves one step back or, if busy or
    // unsettled, does nothing. False is left for the first step at rest, where the press may close
    // the screen.
    const staysOpen = busy || previousStep !== undefined || !guard.settled();
    if (staysOpen) goBack();
    return staysOpen;
  });

  const titles: Record<NewSpaceStep, string> = {
    purpose: t('What is it for?'),
    team: t('Your team'),
    skills: t('Skills'),
  };
  const goOnLabel = busy ? t('Creating…') : t('Create space');
  // The swipe gesture would close the whole screen instead of going back one step, so it is off
  // after the first step and during the creation. The key on the page mounts it anew for each
  // step, which drops the scroll position of the last one.
  return (
    <View style={[styles.page, { backgroundColor: native.groupedPage }]}>
      <Stack.Screen
        options={{
          title: titles[step],
          // Rendered below: a long title doesn't fit between two text buttons.
          headerTitle: () => null,
          gestureEnabled: !previousStep && !busy,
          ...(previousStep
            ? backHeaderOptions(t('Back'), goBack, busy)
            : cancelHeaderOptions(t('Cancel'), goBack, busy)),
          ...trailingHeaderOptions(isLast ? goOnLabel : t('Next'), advance, busy || !isComplete),
        }}
      />
      <SettingsPage key={step} keyboardDismissMode="on-drag">
        <Text role="heading" style={[typeScale.title, styles.title, { color: native.label }]}>
          {titles[step]}
        </Text>
        {step === 'purpose' && (
          <PurposeStep
            draft={draft}
            presets={presets}
            templates={templates}
            change={(changes) => setDraft({ ...draft, ...changes })}
            pick={(start) => setDraft(chooseStartingPoint(draft, start, { presets, templates }))}
            submit={advance}
          />
        )}
        {step === 'team' && (
          <TeamStep
            draft={draft}
            suggestedLeader={suggestedLeaderName(draft, templates)}
            renameLeader={(leaderName) => setDraft({ ...draft, leaderName })}
            edit={(key, changes) => setDraft(editNewSpaceMember(draft, key, changes))}
            remove={(key) => setDraft(removeNewSpaceMember(draft, key))}
            add={() => setDraft(addNewSpaceMember(draft))}
          />
        )}
        {step === 'skills' && (
          <SkillsStep
            draft={draft}
            skills={skills}
            toggle={(botKey, skillId, isTaken) =>
              setDraft(setSkillTaken(draft, skills, botKey, skillId, isTaken))
            }
          />
        )}
        {error && <FormError>{error}</FormError>}
      </SettingsPage>
    </View>
  );
}

/**
 * Splits creating from entering: create only stores the made space, and the effect enters it once
 * the screen has focus. The run function is held back from the result, so callers can start
 * nothing but the creation.
 */
function useSpaceCreation(call: typeof rpc) {
  const { t } = useI18n();
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const { run, ...action } = useBusyAction();
  const [attempts] = useState(newSpaceAttempts);
  const [made, setMade] = useState<MadeSpace>();

  useEffect(() => {
    // If another screen is open, wait until the user returns.
    if (made && isFocused) void enterNewSpace(made, () => navigation.isFocused());
  }, [made, isFocused, navigation]);

  const create = (request: NewSpaceRequest) =>
    run(async () => {
      // Asked before the request, so a user who decides to stay hasn't created a space.
      if (!(await mayLeaveScreens())) return undefined;
      setMade(await createSpace(call, attempts, request));
      // Not awaited, so that a slow refresh doesn't hold up the new space.
      void refreshOrganizations();
      return LEAVING;
    }, t('Could not create space'));
  return { ...action, create };
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  title: { textAlign: 'center' },
});
