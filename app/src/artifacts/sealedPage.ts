// A page may run its own scripts, and its policy lets it load and send nothing. But no policy covers
// calls between browsers, which carry anything to anybody, nor the look-up of a host, whose name can
// spell out a secret. This takes both from the page, for good.

/**
 * Where an element begins that would open a door: a frame is a window of its own, with calls in it, and
 * a link makes the browser look up and dial a host ahead of time. So does each address that a page
 * gives to a frame, even an empty one. Nothing else that they do is allowed here. Entities could hide
 * them from this in XML.
 */
const DOORS = /<(?=(?:(?:[^\s<>/:]*:)?(?:i?frame|object|embed|link)|!entity)[\s/>])/gi;

/** An element that means nothing, and takes over their attributes. */
const WALL = '<meta ';

export const withoutDoors = (html: string) => html.replace(DOORS, WALL);

/**
 * Runs before the page, which can then change every function that a script may call. So what works on
 * later is kept here. Written as text: a bundler would rename and instrument what runs elsewhere.
 */
export const sealPage = `(function(){
  'use strict';
  var apply = Reflect.apply;

  // Calls between browsers.
  Object.getOwnPropertyNames(window).forEach(function(name){
    if (/^(webkit|moz)?RTC/.test(name)) delete window[name];
  });

  // Doors in a text that the page adds later. Whichever function takes it, the browser itself hands it
  // to this policy first, and to no other. One that can't do so runs no script of the page.
  var doors = ${DOORS};
  Object.getOwnPropertyNames(RegExp.prototype).forEach(function(name){
    Object.defineProperty(doors, name, {value: doors[name]});
  });
  var replace = doors[Symbol.replace];
  var rule = document.createElement('meta');
  rule.httpEquiv = 'Content-Security-Policy';
  rule.content = "script-src 'none'";
  if (window.trustedTypes) {
    trustedTypes.createPolicy('default', {
      // A frame that the user has pasted stays empty.
      createHTML: function(text, type, place){
        return place === 'HTMLIFrameElement srcdoc' ? '' : apply(replace, doors, [text, '${WALL}']);
      },
      // An address that is a script could write the page anew, without all this.
      createScript: function(text, type, place){ return place === 'Location href' ? null : text; },
      createScriptURL: function(address){ return address; }
    });
    rule.content = "require-trusted-types-for 'script'; trusted-types default";
    // Libraries that see it would want policies of their own.
    delete window.trustedTypes;
  }
  document.head.append(rule);
  rule.remove();

  // Doors made by their name.
  var createElement = document.createElement;
  var localName = Object.getOwnPropertyDescriptor(Element.prototype, 'localName').get;
  var isDoor = {__proto__: null, iframe: true, frame: true, object: true, embed: true, link: true};
  ['createElement', 'createElementNS'].forEach(function(method){
    var create = Document.prototype[method];
    Document.prototype[method] = function(){
      var element = apply(create, this, arguments);
      return isDoor[apply(localName, element, [])] ? apply(createElement, this, ['meta']) : element;
    };
  });
  // "new" makes one too, of a class that is defined to extend it.
  var define = CustomElementRegistry.prototype.define;
  CustomElementRegistry.prototype.define = function(name, element){
    apply(define, this, [name, element]);
  };

  // A text that is written in pieces would show a door to nobody but the parser.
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

  // Rare ways to make elements, which pass none of the above.
  delete window.XSLTProcessor;
  delete DOMImplementation.prototype.createDocument;
  delete Document.parseHTML;
  delete Document.parseHTMLUnsafe;
  [Element.prototype, ShadowRoot.prototype].forEach(function(place){
    delete place.setHTML;
    delete place.setHTMLUnsafe;
  });
})()`;
