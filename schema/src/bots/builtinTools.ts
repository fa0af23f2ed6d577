/*
 * Defines the names of the built-in tools and decides whether a given name is one of them. The
 * fleet names are spread into the full list, and the picklist, the type and the guard all derive
 * from that list, so a tool is added or removed in one place. Disabled tools can be read in two
 * ways: the schema refuses an unknown name with a message, while the function that returns a set
 * drops it silently. The schema limits the length of the list before it removes duplicates, so
 * repeated names count towards that limit.
 */
import * as v from 'valibot';
import { listOf, trimmedText } from '../shared/fields';

/** Fleet tools that change data. */
export const FLEET_WRITE_TOOL_NAMES = [
  'create_group',
  'update_group',
  'organize_bot',
  'pause_bot',
  'resume_bot',
  'set_child_instructions',
  'set_child_bot_model',
  'create_child_routine',
] as const;

/** Tools for managing child bots and groups. */
export const FLEET_TOOL_NAMES = ['list_fleet', ...FLEET_WRITE_TOOL_NAMES] as const;

/**
 * Tools that are available without a connector. The order matters: a search returns the first
 * match.
 */
export const BUILTIN_TOOL_NAMES = [
  'computer_observe',
  'computer_act',
  'browser_navigate',
  'browser_snapshot',
  'browser_act',
  'list_files',
  'read_file',
  'write_file',
  'attach_file',
  'generate_speech',
  'shell',
  'user_computer_shell',
  'user_browser_tab',
  'user_computer_observe',
  'user_computer_act',
  'open_path',
  'launch_app',
  'request_takeover',
  'ask_user',
  'queue_question',
  'list_pending_questions',
  'resolve_pending_question',
  'connect_app',
  'message_user',
  'present_email',
  'request_secret',
  'request_login_recovery',
  'generate_secret',
  'list_secrets',
  'secret_request',
  'forget_secret',
  'render_plot',
  'save_page',
  'video_timeline_list',
  'video_timeline_open',
  'video_timeline_create',
  'video_timeline_read',
  'video_timeline_edit',
  'video_timeline_save',
  'design_canvas_list',
  'design_canvas_open',
  'design_canvas_create',
  'design_canvas_read',
  'design_canvas_edit',
  'design_canvas_import_image',
  'ad_report_read',
  'ad_report_save',
  'camera_status',
  'camera_look',
  'camera_move',
  'camera_speak',
  'camera_save_snapshot',
  'camera_diary_search',
  'camera_diary_note',
  'camera_faces_list',
  'camera_set_privacy',
  'generate_image',
  'generate_video',
  'music_library',
  'add_mcp_server',
  'remember',
  'save_shared_memory',
  'web_search',
  'web_fetch',
  'cloud_agent_launch',
  'cloud_agent_status',
  'cloud_agent_reply',
  'cloud_agent_cancel',
  'request_purchase',
  'purchase_status',
  'paid_request',
  'search_history',
  'read_history',
  'read_mail_notice',
  'save_memory',
  'recall_memory',
  'forget_memory',
  'task_catalog',
  'scratchpad_list',
  'scratchpad_add',
  'scratchpad_update',
  'scratchpad_complete',
  'scratchpad_remove',
  'board_tickets',
  'ticket_get',
  'ticket_create',
  'ticket_update',
  'ticket_comment',
  'schedule_create',
  'schedule_list',
  'schedule_update',
  'schedule_cancel',
  'objective_create',
  'objective_report',
  'end_call',
  'call_user',
  'skill_read',
  'skill_copy_file',
  'skill_create',
  'skill_update',
  'skill_delete',
  'run_subagent',
  'create_space',
  'spawn_bot',
  'update_bot',
  ...FLEET_TOOL_NAMES,
  'archive_bot',
  'message_bot',
  'handoff_to_bot',
  'update_preferences',
  'feedback',
  'report_platform_issue',
  'check_platform_support',
  'connect_agent',
  'respond_agent_connection',
  'message_agent',
] as const;

/**
 * Matches exactly, including case: 'shell' is accepted, 'Shell' and ' shell ' are not.
 */
export const BuiltinToolNameSchema = v.picklist(BUILTIN_TOOL_NAMES);
/**
 * A union of the literal names, which exists because the list is declared `as const`; without that
 * it would be `string`.
 */
export type BuiltinToolName = v.InferInput<typeof BuiltinToolNameSchema>;

/**
 * Serves both as the check in the schema below and as the filter of `disabledBuiltinToolSet`. It
 * doesn't trim, so both of them trim the name first.
 */
export const isBuiltinToolName = (name: string): name is BuiltinToolName =>
  v.is(BuiltinToolNameSchema, name);

/** Built-in tools that the user has disabled for a bot. */
export const DisabledBuiltinToolsSchema = v.pipe(
  listOf(
    v.pipe(
      trimmedText(1, 64),
      v.check(isBuiltinToolName, ({ input }) => `Unknown built-in tool: ${input}`),
    ),
    0,
    BUILTIN_TOOL_NAMES.length,
  ),
  v.transform((names) => [...new Set(names)]),
);

/**
 * The lenient way to read disabled tools, which doesn't fail on a name that is no longer in the
 * list. Null and undefined give an empty set. For example, [' shell ', 'Shell', 'shell'] gives a
 * set that holds just 'shell', because the second name differs by case and the third repeats the
 * first.
 */
export const disabledBuiltinToolSet = (names: readonly string[] | null | undefined) =>
  new Set((names ?? []).map((name) => name.trim()).filter(isBuiltinToolName));

export const FEEDBACK_KINDS = ['bug', 'feedback'] as const;
export const FEEDBACK_DESCRIPTION_MAX_LENGTH = 2000;

/** Categories of issues that a bot can report. */
export const PLATFORM_ISSUE_CATEGORIES = [
  'browser_ui',
  'browser_session',
  'computer_sandbox',
  'tool_error',
  'mcp_integration',
  'platform_code',
] as const;
export const PLATFORM_ISSUE_SUMMARY_MAX_LENGTH = 1200;
export const PLATFORM_ISSUE_EXCERPT_MAX_LENGTH = 800;
export const PLATFORM_ISSUE_RECOVERY_MAX_LENGTH = 600;
