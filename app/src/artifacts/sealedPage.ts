// The Content Security Policy lets a page run its own scripts, but blocks all requests. It covers
// neither WebRTC, which can send data to anyone, nor DNS lookups, whose host names can contain
// secrets. This module removes both from the page.

/**
 * Matches the start of elements that allow either. A frame has its own window with WebRTC, and a
 * link can trigger a DNS lookup or a connection. So does the URL of a frame, even of an empty one.
 * The policy blocks everything else that these elements do. In XML, entities could hide them.
 */
const BLOCKED_TAGS = /<(?=(?:(?:[^\s<>/:]*:)?(?:i?frame|object|embed|link)|!entity)[\s/>])/gi;

/** Replaces a blocked tag with one that ignores its attributes. */
const HARMLESS_TAG = '<meta ';

export const withoutBlockedElements = (html: string) => html.replace(BLOCKED_TAGS, HARMLESS_TAG);

/**
 * Runs before the scripts of the page. These can replace any global function, so the functions that
 * are needed later are stored here. A string, because the bundler would change a function.
 */
export const sealPage = `(function(){
  'use strict';
  var apply = Reflect.apply;

  // Remove WebRTC.
  Object.getOwnPropertyNames(window).forEach(function(name){
    if (/^(webkit|moz)?RTC/.test(name)) delete window[name];
  });

  // Remove blocked elements from HTML that the page adds later. The browser passes all of it to the
  // default Trusted Types policy, which can't be replaced. Without support for Trusted Types, the
  // page can't run scripts.
  var blocked = ${BLOCKED_TAGS};
  Object.getOwnPropertyNames(RegExp.prototype).forEach(function(name){
    Object.defineProperty(blocked, name, {value: blocked[name]});
  });
  var replace = blocked[Symbol.replace];
  var rule = document.createElement('meta');
  rule.httpEquiv = 'Content-Security-Policy';
  rule.content = "script-src 'none'";
  if (window.trustedTypes) {
    trustedTypes.createPolicy('default', {
      // Frames that the user pastes stay empty.
      createHTML: function(text, type, place){
        return place === 'HTMLIFrameElement srcdoc' ? '' : apply(replace, blocked, [text, '${HARMLESS_TAG}']);
      },
      // A "javascript:" URL could replace the page, without these restrictions.
      createScript: function(text, type, place){ return place === 'Location href' ? null : text; },
      createScriptURL: function(address){ return address; }
    });
    rule.content = "require-trusted-types-for 'script'; trusted-types default";
    // Libraries that detect it would create their own policies.
    delete window.trustedTypes;
  }
  document.head.append(rule);
  rule.remove();

  // Block elements that are created by name.
  var createElement = document.createElement;
  var localName = Object.getOwnPropertyDescriptor(Element.prototype, 'localName').get;
  var isBlocked = {__proto__: null, iframe: true, frame: true, object: true, embed: true, link: true};
  ['createElement', 'createElementNS'].forEach(function(method){
    var create = Document.prototype[method];
    Document.prototype[method] = function(){
      var element = apply(create, this, arguments);
      return isBlocked[apply(localName, element, [])] ? apply(createElement, this, ['meta']) : element;
    };
  });
  // Custom elements must not extend blocked ones.
  var define = CustomElementRegistry.prototype.define;
  CustomElementRegistry.prototype.define = function(name, element){
    apply(define, this, [name, element]);
  };

  // HTML that is written in parts could hide a tag from the policy, but not from the parser.
  Document.prototype.write = function(){
    var script = document.currentScript;
    var place = script || document.body;
    place.insertAdjacentHTML(script ? 'beforebegin' : 'beforeend', Array.from(arguments).join(''));
  };
  Document.prototype.writeln = function(){
    document.write.apply(document, arguments);
    document.write('\\n');
  };
  Document.prototype.open = function(){ return document; };

  // Remove rare APIs that create elements without any of these checks.
  delete window.XSLTProcessor;
  delete DOMImplementation.prototype.createDocument;
  delete Document.parseHTML;
  delete Document.parseHTMLUnsafe;
  [Element.prototype, ShadowRoot.prototype].forEach(function(place){
    delete place.setHTML;
    delete place.setHTMLUnsafe;
  });
})()`;
